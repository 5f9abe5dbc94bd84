/*
 * Joins the features' routers and some single procedures into one constant object, with no logic
 * of its own. The nesting is the address of a procedure: `findProcedure` follows a path such as
 * `['scripts', 'parse']` key by key and ends at `parseIntoProject`. The keys are therefore the
 * names that callers depend on, whatever the imported constants are called. Where a group is
 * spread from other objects, a later entry silently replaces an earlier one with the same key, so
 * a name added to `canvas`, `jobs` or `scripts` must not repeat one that a spread object already
 * holds.
 */
import { agentRouter } from './features/agent/agentRouter'
import { waitingForCanvas } from './features/agent/plans/waitingForCanvas'
import { aiRouter } from './features/ai/aiRouter'
import { skillsRouter } from './features/ai/skillsRouter'
import { assetsRouter } from './features/assets/assetsRouter'
import { authRouter } from './features/auth/authRouter'
import { canvasRouter } from './features/canvas/canvasRouter'
import { counterRouter } from './features/desktop/counterRouter'
import { localeRouter } from './features/desktop/localeRouter'
import { loggerRouter } from './features/desktop/loggerRouter'
import { systemRouter } from './features/desktop/systemRouter'
import { windowRouter } from './features/desktop/windowRouter'
import { windowsRouter } from './features/desktop/windowsRouter'
import { documentsRouter } from './features/documents/documentsRouter'
import { downloadsRouter } from './features/downloads/downloadsRouter'
import { genRouter } from './features/jobs/genRouter'
import { jobsRouter } from './features/jobs/jobsRouter'
import { marketplaceRouter } from './features/marketplace/marketplaceRouter'
import { mergeRouter } from './features/media/mergeRouter'
import { videoRouter } from './features/media/videoRouter'
import { onboardingRouter } from './features/onboarding/onboardingRouter'
import { pluginsRouter } from './features/plugins/pluginsRouter'
import { clearJobs } from './features/projects/clearJobs'
import { countUnderWay } from './features/projects/jobsUnderWay'
import { foreseeParse, parseIntoProject, undoParse } from './features/projects/parseIntoProject'
import { placeJobs } from './features/projects/placeJobs'
import { projectRouter } from './features/projects/projectRouter'
import { shotJobs } from './features/projects/shotJobs'
import { providersRouter } from './features/providers/providersRouter'
import { routesRouter } from './features/providers/routesRouter'
import { publishRouter } from './features/publishing/publishRouter'
import { scriptsRouter } from './features/scripts/scriptsRouter'
import { secretsRouter } from './features/secrets/secretsRouter'
import { storageRouter } from './features/storage/storageRouter'
import { stylesRouter } from './features/styles/stylesRouter'
import { telemetryRouter } from './features/telemetry/telemetryRouter'
import { themesRouter } from './features/themes/themesRouter'
import { traceRouter } from './features/trace/traceRouter'
import { unusedFilesRouter } from './features/unused-files/unusedFilesRouter'
import type { ProcedureTree } from './ipc/procedures'

/**
 * The procedures that pages can call, grouped by subject. Those for updates are in `updateChannels`. A procedure that
 * also needs code from a higher feature is defined there, such as `scripts.parse` in `features/projects/`.
 */
export const ipcRouter = {
	agent: agentRouter,
	assets: assetsRouter,
	ai: aiRouter,
	auth: authRouter,
	canvas: { ...canvasRouter, waiting: waitingForCanvas },
	counter: counterRouter,
	documents: documentsRouter,
	downloads: downloadsRouter,
	gen: genRouter,
	jobs: { ...jobsRouter, ...shotJobs, ...placeJobs, clearAll: clearJobs, countUnderWay },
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
	scripts: { ...scriptsRouter, parse: parseIntoProject, foresee: foreseeParse, undo: undoParse },
	secrets: secretsRouter,
	skills: skillsRouter,
	storage: storageRouter,
	styles: stylesRouter,
	system: systemRouter,
	telemetry: telemetryRouter,
	themes: themesRouter,
	trace: traceRouter,
	unusedFiles: unusedFilesRouter,
	video: videoRouter,
	window: windowRouter,
	windows: windowsRouter,
} satisfies ProcedureTree

/**
 * Derived from the value, so a procedure that is added, renamed or removed above changes this type
 * too, with no second list to maintain. This works because the object is checked with `satisfies`
 * and not annotated: as `const ipcRouter: ProcedureTree` it would be widened, and this type would
 * no longer know that `jobs.clearAll` exists. Code that needs only the shape can use `import
 * type`, which is erased and so doesn't load the features.
 */
export type IpcRouter = typeof ipcRouter
