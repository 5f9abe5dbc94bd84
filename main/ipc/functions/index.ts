/*
 * Joins the routers of the features and of this folder into one tree of procedures. Each key is
 * the first part of the path by which a page calls a procedure, so `status` in `secretsRouter` is
 * reached as `secrets.status`. The key decides this, not the folder: `skills` and `routes` stand
 * beside `ai`, although their routers come from its folder. `satisfies` checks the tree against
 * `ProcedureTree` but keeps the exact type of each router; a plain annotation would lose the
 * names, arguments and results.
 */
import { agentRouter } from '../../features/agent/agentRouter'
import { aiRouter } from '../../features/ai/aiRouter'
import { routesRouter } from '../../features/ai/routesRouter'
import { skillsRouter } from '../../features/ai/skillsRouter'
import { assetsRouter } from '../../features/assets/assetsRouter'
import { authRouter } from '../../features/auth/authRouter'
import { canvasRouter } from '../../features/canvas/canvasRouter'
import { documentsRouter } from '../../features/documents/documentsRouter'
import { downloadsRouter } from '../../features/downloads/downloadsRouter'
import { genRouter } from '../../features/jobs/genRouter'
import { jobsRouter } from '../../features/jobs/jobsRouter'
import { marketplaceRouter } from '../../features/marketplace/marketplaceRouter'
import { mergeRouter } from '../../features/media/mergeRouter'
import { videoRouter } from '../../features/media/videoRouter'
import { onboardingRouter } from '../../features/onboarding/onboardingRouter'
import { pluginsRouter } from '../../features/plugins/pluginsRouter'
import { projectRouter } from '../../features/projects/projectRouter'
import { providersRouter } from '../../features/providers/providersRouter'
import { publishRouter } from '../../features/publishing/publishRouter'
import { scriptsRouter } from '../../features/scripts/scriptsRouter'
import { storageRouter } from '../../features/storage/storageRouter'
import { stylesRouter } from '../../features/styles/stylesRouter'
import { telemetryRouter } from '../../features/telemetry/telemetryRouter'
import { themesRouter } from '../../features/themes/themesRouter'
import { traceRouter } from '../../features/trace/traceRouter'
import type { ProcedureTree } from '../procedures'
import { counterRouter } from './counterRouter'
import { localeRouter } from './localeRouter'
import { loggerRouter } from './loggerRouter'
import { secretsRouter } from './secretsRouter'
import { systemRouter } from './systemRouter'
import { windowRouter } from './windowRouter'
import { windowsRouter } from './windowsRouter'

/** Every procedure that pages can call. A feature adds its namespace here, one line each. */
export const ipcRouter = {
	agent: agentRouter,
	assets: assetsRouter,
	ai: aiRouter,
	auth: authRouter,
	canvas: canvasRouter,
	counter: counterRouter,
	documents: documentsRouter,
	downloads: downloadsRouter,
	gen: genRouter,
	jobs: jobsRouter,
	locale: localeRouter,
	logger: loggerRouter,
	marketplace: marketplaceRouter,
	merge: mergeRouter,
	onboarding: onboardingRouter,
	plugins: pluginsRouter,
	project: projectRouter,
	providers: providersRouter,
	publish: publishRouter,
	routes: routesRouter,
	scripts: scriptsRouter,
	secrets: secretsRouter,
	skills: skillsRouter,
	storage: storageRouter,
	styles: stylesRouter,
	system: systemRouter,
	telemetry: telemetryRouter,
	themes: themesRouter,
	trace: traceRouter,
	video: videoRouter,
	window: windowRouter,
	windows: windowsRouter,
} satisfies ProcedureTree

/**
 * Taken from the value, so it follows each change to the tree without being edited.
 * `ClientOf<IpcRouter>` turns it into the calls of a page, where `secrets.status` gets an `invoke`
 * that returns a promise. Renaming a key above therefore also changes the path in that client
 * type, and callers typed by it no longer compile with the old name.
 */
export type IpcRouter = typeof ipcRouter
