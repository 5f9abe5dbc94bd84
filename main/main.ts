// This import comes first, because the others already use functions that older versions of Node.js lack.
import './core/checkNode'
import { readFileSync } from 'node:fs'
import { release } from 'node:os'
import { join } from 'node:path'
import { errorText } from '#shared'
import { appDir } from './core/appDir'
import { askForRoom } from './core/askForRoom'
import { desktop, dialogs, setDesktop } from './core/desktop'
import { setErrorHook } from './core/errorHook'
import { fileTasksSettled } from './core/fileQueue'
import { proxyVariables } from './core/findProxy'
import { removeUnfinishedWrites } from './core/jsonFile'
import { tellLauncher } from './core/launch'
import { agentChatsDir, assetsDir, canvasSnapshotsDir, storyboardsDir, userDataDir } from './core/paths'
import { endPrograms } from './core/programs'
import { readPackage } from './core/readPackage'
import { saveBeforeEnd } from './core/saveBeforeEnd'
import { setKeychain } from './core/secrets'
import { trustSystemCertificates } from './core/trustSystemCertificates'
import { findWebBaseUrl } from './core/webBaseUrl'
import {
	applyThemeToWindows,
	createMainWindow,
	focusOrCreateMainWindow,
	mainWindow,
	needsSoftwareGraphics,
} from './core/windowManager'
import { wording } from './core/wording'
import { agentManager } from './features/agent/agentManager'
import { endLeftAgents } from './features/agent/leftAgents'
import { closeCanvasBridge, openCanvasBridge } from './features/agent/mcp/canvasBridge'
import { followJobsOfPlans } from './features/agent/plans/canvasPlans'
import { assetSchemes } from './features/assets/assetScheme'
import { authService } from './features/auth/authService'
import { firstCanvasOpened } from './features/canvas/firstCanvas'
import { reportLaunch } from './features/deep-links/attribution'
import { followDeepLinkIn } from './features/deep-links/handleDeepLink'
import { registerScheme, unregisterScheme } from './features/deep-links/registerScheme'
import { followChains } from './features/jobs/chains/followChains'
import { pendingChains } from './features/jobs/chains/pendingChains'
import { jobEngine } from './features/jobs/jobEngine'
import { jobStore } from './features/jobs/jobStore'
import { takeOverLegacyJobs } from './features/jobs/migrateLegacyJobs'
import { recoverJobs } from './features/jobs/recoverJobs'
import { disableAppBlocker } from './features/plugins/appBlocker'
import { seedDemoPlugin } from './features/plugins/demo/seedDemoPlugin'
import { mendPluginFolders } from './features/plugins/pluginFolders'
import { pluginSchemes } from './features/plugins/pluginScheme'
import { seedPublishAdaptersPlugin } from './features/plugins/seedPublishAdapters'
import { endSignIns } from './features/providers/sessions/login'
import { registerWebProviders } from './features/providers/web-sites/registerWebProviders'
import { publishSignInsSettled } from './features/publishing/login'
import { endPublishing, publishingSettled } from './features/publishing/runner'
import { takeOverStoryboard } from './features/scripts/takeOverStoryboard'
import { reprotectStoredSecrets } from './features/secrets/reprotectStoredSecrets'
import { abortLeftUploads } from './features/storage/abortLeftUploads'
import { endUploads } from './features/storage/sendFile'
import { isUploading } from './features/storage/uploads'
import { reportMainError, sendMainError } from './features/telemetry/errorReport'
import { followPlugins } from './features/themes/followPlugins'
import { migrateLegacyThemeManifests } from './features/themes/migrateLegacyThemeManifests'
import { restoreWindowTheme } from './features/themes/windowTheme'
import { followJobsInTraces } from './features/trace/agentTraceRecorder'
import { chooseAgain } from './features/update/chooseAgain'
import { keepVersions } from './features/update/keepVersions'
import { updateChannels } from './features/update/updateChannels'
import { setupUpdateService, updateService } from './features/update/updateService'
import { IPC_CHANNEL_ALLOWLIST } from './ipc/channels'
import { broadcast } from './ipc/push'
import { createRouterContext, registerRouter } from './ipc/router'
import { ipcRouter } from './ipcRouter'
import { startLocalWeb } from './local-web/localWeb'
import { createKeychain, NoBrowser, nameFilesInUtf8, Shell } from './shell'
import { runSteps, type StartupStep } from './startup'

let isReady = false
let isQuitting = false
let disposeRouter = () => {}
let mainWindowOpen = Promise.resolve()
let noteMainWindowRequest = () => {}
/** Resolves when the main window starts to open. A second start waits for this, so that it opens no other. */
const mainWindowRequested = new Promise<void>((resolve) => (noteMainWindowRequest = resolve))
/** Waits for the system's password prompt, if there is one. */
let keychainOpen = Promise.resolve()
let isAskingForPassword = () => false

/** The steps of the start, in this order. A step with `waits` has to settle before the next one begins. */
const readySteps: StartupStep[] = [
	// Comes first, because the other steps need room on the disk too, for example to go on with unfinished jobs.
	{ name: 'room on the disk', waits: true, run: askForRoom },
	// Plugins come early, because they may set the window colours, and each page asks for all plugins when it opens.
	{ name: 'plugins that were being installed', waits: true, run: mendPluginFolders },
	{
		name: 'themes of earlier releases',
		waits: true,
		run: migrateLegacyThemeManifests,
		failure: '[themes] legacy manifest migration failed; continuing',
	},
	{ name: 'themes of plugins', waits: true, run: followPlugins },
	// Comes before the first window, because that loads the plugins.
	{ name: 'the plugin that blocked the app', waits: true, run: disableAppBlocker },
	{ name: 'window colours', waits: true, run: restoreWindowTheme },
	{ name: 'keychain', waits: true, run: openKeychain },
	{ name: 'router', waits: true, run: openRouter },
	{ name: 'demo plugin', waits: false, run: seedDemoPlugin, failure: '[plugins] demo seed failed:' },
	{
		name: 'publishing plugin',
		waits: false,
		run: seedPublishAdaptersPlugin,
		failure: '[plugins] publish-adapters seed failed:',
	},
	{ name: 'local web service', waits: true, run: () => startLocalWeb() },
	// Gives each project that shows the old shared storyboard a copy of it. This can't wait until a storyboard is opened,
	// because projects that are created until then could get a copy too.
	{
		name: 'storyboard of earlier releases',
		waits: false,
		run: takeOverStoryboard,
		failure: '[projects] the storyboard of earlier releases could not be taken over yet:',
	},
	// Opening the window takes longest by far, so the next steps run meanwhile.
	{
		name: 'main window',
		waits: false,
		run() {
			mainWindowOpen = openMainWindow()
			noteMainWindowRequest()
		},
	},
	// This step and "unfinished jobs" start while the main window is still opening, before pages order jobs. Otherwise a
	// new job could be taken for one from an earlier run.
	{
		name: 'jobs of earlier releases',
		waits: true,
		run: takeOverLegacyJobs,
		failure: '[jobs] jobs.json migration failed; continuing with existing jobs.db',
	},
	// `followChains` and `followJobsOfPlans` listen for jobs that end, so they come before the unfinished jobs continue.
	{ name: 'waiting generations', waits: true, run: followChains },
	{ name: 'plans of agents', waits: true, run: followJobsOfPlans },
	// Comes before the unfinished jobs continue, because some of them are made through web accounts.
	{ name: 'web accounts', waits: true, run: registerWebProviders },
	{ name: 'unfinished jobs', waits: false, run: () => recoverJobs(keychainOpen) },
	{ name: 'traces of generations', waits: false, run: followJobsInTraces },
	// This can wait until here, because the unfinished jobs continue at least a second later.
	{ name: 'proxies', waits: true, run: async () => (await import('./core/routeRequests')).routeRequests() },
	{ name: 'certificates of the system', waits: true, run: trustSystemCertificates },
	{
		name: 'generations that wait no longer',
		waits: false,
		run: () => keychainOpen.then(() => pendingChains.goOn()),
	},
	{
		name: 'secrets stored in the open',
		waits: false,
		run: () => keychainOpen.then(reprotectStoredSecrets),
		failure: '[secrets] re-protect pass failed:',
	},
	{ name: 'stored sign-in', waits: false, run: () => authService.initAuthState(keychainOpen) },
	{ name: 'launch statistics', waits: false, run: reportLaunch },
	{
		name: 'unfinished writes',
		waits: false,
		run: () =>
			Promise.all(
				[userDataDir, storyboardsDir, canvasSnapshotsDir, agentChatsDir, assetsDir].map(removeUnfinishedWrites),
			),
	},
	{ name: 'uploads that were cut off', waits: false, run: () => abortLeftUploads(keychainOpen) },
	{ name: 'updates', waits: false, run: () => setupUpdateService() },
	{ name: 'versions of the app', waits: false, run: () => mainWindowOpen.then(confirmVersion) },
	{ name: 'links of the web', waits: false, run: registerScheme },
	{
		name: 'the link that started the app',
		waits: false,
		run: () => mainWindowOpen.then(() => followDeepLinkIn(process.argv)),
	},
	{ name: 'agents of a killed app', waits: false, run: endLeftAgents },
	{
		name: 'canvas tools',
		waits: false,
		run: openCanvasBridge,
		failure: '[vellora] canvas MCP bridge failed to start:',
	},
	// Waits for the canvas, because starting an agent takes seconds of processor time.
	{ name: 'last agent', waits: false, run: () => firstCanvasOpened.then(() => agentManager.prewarm()) },
]

/** The steps of quitting, in this order. If a step fails, the next ones run all the same. */
const quitSteps: StartupStep[] = [
	// The windows close first, because pages save their changes while they close, and need the router for that.
	{ name: 'closing the windows', waits: true, run: () => desktop().closeWindows(10_000) },
	// The last messages of the pages may still be on their way.
	{ name: 'hearing the pages out', waits: true, run: () => atMost(2_000, desktop().documents.allGone()) },
	// Agents get some time to end by themselves, and their conversations are stored.
	{ name: 'ending the agents', waits: true, run: () => atMost(5_000, agentManager.stopAll()) },
	{ name: 'links of the web', waits: true, run: unregisterScheme },
	// Agents in other terminals use the canvas tools too. From now on they can't change anything.
	{ name: 'closing the canvas tools', waits: true, run: closeCanvasBridge },
	// Calls from pages that wait for a program end with it.
	{ name: 'ending the programs', waits: true, run: () => atMost(5_000, endPrograms()) },
	{ name: 'ending what is being published', waits: true, run: () => atMost(10_000, endPublishing()) },
	{
		name: 'closing the sign-in windows',
		waits: true,
		run: () => atMost(10_000, Promise.all([endSignIns(), publishSignInsSettled()])),
	},
	// Deletes the uploaded parts of unfinished files, because a bucket hides them but charges for them.
	{ name: 'giving up the uploads', waits: true, run: () => atMost(5_000, endUploads()) },
	// The last save of a page may still be running. Calls that take longer may be waiting for a vendor or the user, so
	// they are given up.
	{ name: 'finishing the calls', waits: true, run: () => atMost(2_000, desktop().documents.allAnswered()) },
	{ name: 'finishing the writes', waits: true, run: () => atMost(20_000, fileTasksSettled()) },
	{ name: 'saving what the disk did not take', waits: true, run: saveBeforeEnd },
	{ name: 'closing the router', waits: true, run: () => disposeRouter() },
	{ name: 'closing the browser', waits: true, run: () => desktop().end() },
	{ name: 'closing the records', waits: true, run: () => jobStore.close() },
]

function openKeychain(): void {
	const disabled = process.env.VELLORA_FORCE_UNPROTECTED_SECRETS === '1'
	const keychain = createKeychain({
		service: 'Vellora',
		account: 'secrets',
		disabled,
		// Pages that asked earlier were told that the keys of providers can't be read. This makes them ask again.
		onOpened: () => broadcast('providers:changed'),
	})
	setKeychain(keychain)
	isAskingForPassword = keychain.isAsking
	keychainOpen = keychain.unlock({ inBackground: true })
}

function openRouter(): void {
	const { documents } = desktop()
	disposeRouter = registerRouter(ipcRouter, createRouterContext, documents)
	for (const [channel, handler] of Object.entries(updateChannels)) {
		documents.invokeHandlers.set(channel, (sender, ...values) =>
			handler(createRouterContext(sender).senderId, ...values),
		)
	}
}

/** Opens the main window, or ends the app if that fails, because the user couldn't end it without a window. */
async function openMainWindow(): Promise<void> {
	try {
		await createMainWindow()
	} catch (error) {
		// The user may quit the app while its window is opening. That isn't a failure.
		if (isQuitting) return
		await giveUp('window.create', error)
	}
}

/** Shows the error, then ends the app. If the user has opened the app again before closing the message, it goes on. */
async function giveUp(kind: string, error: unknown): Promise<void> {
	await handleFatal(kind, error)
	if (!mainWindow()) await quit(1)
}

async function confirmVersion(): Promise<void> {
	if (isQuitting) return
	await tellLauncher()
	if (readPackage(appDir)) await keepVersions()
}

let lastCrashAt = Number.NEGATIVE_INFINITY

/**
 * After a crash of the browser, which closes all windows, the main window opens again. After a second crash within a
 * minute, the app ends.
 */
async function onBrowserEnded(hasCrashed: boolean): Promise<void> {
	if (isQuitting) return
	if (!hasCrashed) return quitWhenUnused()
	const isAgain = performance.now() - lastCrashAt < 60_000
	lastCrashAt = performance.now()
	console.error('[vellora] The browser has crashed.')
	if (!isAgain) {
		await askForRoom()
		return openMainWindow()
	}
	await giveUp('browser', new Error('The browser that shows the windows keeps crashing'))
}

async function quit(exitCode = 0): Promise<void> {
	if (isQuitting) return
	isQuitting = true
	desktop().isEnding = true
	// The user may quit before the main window is open. Without this message, the launcher could take that for a failure,
	// and start an older version.
	if (exitCode === 0) void tellLauncher()
	await runSteps(quitSteps)
	// Node.js can't exit while the system's password prompt is open, so the process kills itself. Earlier `exit`
	// listeners, such as that of `startAgainAtEnd`, have run by then.
	if (isAskingForPassword()) process.once('exit', () => process.kill(process.pid, 'SIGKILL'))
	process.exit(exitCode)
}

/**
 * Ends the app after its last window has closed. Before that it waits for posts that are being published, up to a
 * minute for results that would be lost, and for an update that is being installed. If the user opens the app again
 * meanwhile, it goes on.
 */
async function quitWhenUnused(): Promise<void> {
	const stays = new AbortController()
	desktop().once('secondStart', () => stays.abort())
	await publishingSettled()
	await jobEngine.finish(stays.signal)
	await updateService.installationSettled()
	if (desktop().windows.length > 0) stays.abort()
	if (!stays.signal.aborted) await quit()
}

async function closeAndQuit(): Promise<void> {
	await desktop().closeWindows(10_000)
	// A page that hangs must not keep the app open.
	await (desktop().windows.length > 0 ? quit() : quitWhenUnused())
}

const requestQuit = (): void => void quit()

/**
 * Quits on Ctrl+Q. While files are being uploaded, all windows but one close. That one asks the user first, and the app
 * ends when it closes.
 */
async function quitByMenu(): Promise<void> {
	const { windows } = desktop()
	const last = isUploading() ? (mainWindow() ?? windows[0]) : undefined
	if (!last) return await closeAndQuit()
	const others = windows.filter((window) => window !== last)
	await atMost(10_000, Promise.all(others.map((window) => window.close())))
	// On macOS, closing the last window doesn't end the app.
	if (process.platform === 'darwin') last.once('closed', () => void quitWhenUnused())
	await last.askToClose().catch(closeAndQuit)
}

const atMost = (timeoutMs: number, work: Promise<unknown>) =>
	Promise.race([work, new Promise((resolve) => setTimeout(resolve, timeoutMs).unref())])

const BROWSER_NEEDED = `Vellora needs Google Chrome to show its windows. Please install it, then open Vellora again.

Vellora 需要借助 Google Chrome 浏览器显示窗口。请先安装该浏览器，然后重新打开 Vellora。`

let shownError: Promise<void> | undefined

/**
 * Logs and reports the error. While the app runs, also shows it in a dialog and waits until the user has closed that,
 * unless one is open already.
 */
async function handleFatal(kind: string, error: unknown): Promise<void> {
	console.error(`[fatal] ${kind}:`, error)
	sendMainError(error, kind).catch(() => {})
	// One at a time: a fault that repeats must not fill the screen.
	if (!isReady || isQuitting || shownError) return
	shownError = showError(error instanceof NoBrowser ? BROWSER_NEEDED : `${kind}: ${errorText(error)}`)
	await shownError
	shownError = undefined
}

async function showError(message: string): Promise<void> {
	try {
		const say = await wording()
		await dialogs().error({ title: say('Vellora 遇到错误', 'Vellora has met an error'), message })
	} catch {
		// No dialog can be shown here; the log has it.
	}
}

async function runMainProcess(): Promise<void> {
	setErrorHook(reportMainError)
	process.on('uncaughtException', (error) => void handleFatal('uncaughtException', error))
	process.on('unhandledRejection', (reason) => void handleFatal('unhandledRejection', reason))
	// Writing to the log fails once the program that reads it has ended, such as a terminal. That must not end the app.
	for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})
	nameFilesInUtf8()

	const shell = await Shell.start({
		name: 'Vellora',
		userDataDir,
		pagesDir: join(appDir, 'dist/renderer'),
		devServer: process.env.VELLORA_DEV_SERVER,
		bridgeScript: readFileSync(join(appDir, 'dist/bridge/bridge.js'), 'utf8'),
		bridgeName: 'pageBridge',
		allowlist: IPC_CHANNEL_ALLOWLIST,
		pageFacts: () => ({ webBaseUrl: findWebBaseUrl() }),
		schemes: { ...assetSchemes, ...pluginSchemes },
		accelerators: { 'Ctrl+Q': 'quit' },
		gpu: !needsSoftwareGraphics(process.platform, release()),
		proxy: proxyVariables(),
		args: process.argv.slice(2),
	})
	if (!shell) {
		console.error(
			'[vellora] Another Vellora instance is already running — quitting. Its window has come forward. ' +
				'If you see none, a process of an earlier run is left over: end it and start again.',
		)
		await tellLauncher()
		process.exit(0)
	}
	if (chooseAgain()) {
		await Promise.all([shell.end(), tellLauncher()])
		process.exit(0)
	}
	setDesktop(shell)
	if (shell.isHeadless) console.log('[vellora] There is no display: the app runs without a visible window.')
	shell.on('menu', (role) => {
		if (role === 'quit') void quitByMenu()
		if (role === 'restart') requestQuit()
	})
	shell.on('secondStart', async (args) => {
		await mainWindowRequested
		focusOrCreateMainWindow()
		await mainWindowOpen
		await followDeepLinkIn(args)
	})
	shell.on('displaced', requestQuit)
	shell.on('darkChanged', applyThemeToWindows)
	shell.on('browserEnded', (hasCrashed) => void onBrowserEnded(hasCrashed))
	shell.on('allClosed', () => process.platform !== 'darwin' && void quitWhenUnused())
	for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, requestQuit)

	isReady = true
	await runSteps(readySteps)
}

runMainProcess().catch(async (error) => {
	console.error('[vellora] The app could not start:', errorText(error))
	// A user who has clicked on the app's icon doesn't see the log.
	await showError(errorText(error))
	process.exit(1)
})
