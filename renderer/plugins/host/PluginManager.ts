import { errorText, fewAtOnce, type PluginManifest } from '#shared'
import { attemptFor, forgetPluginFaults, tellPluginFault } from '../../contributions/pluginFaults'
import { createChanges } from '../../contributions/registries/createChanges'
import { clearPluginNodeUi } from '../../contributions/registries/nodeUiContributions'
import { pluginUiRegistry } from '../../contributions/registries/pluginUiRegistry'
import type { ToastKind } from '../../ui'
import type { CanvasSubsystems } from '../canvas/canvasSubsystems'
import { buildPluginContext, type PluginContext } from '../context/buildPluginContext'
import { loadingMark } from './loadingMark'
import { loadPluginModule, type PluginInstance } from './loadPluginModule'
import { migratePlugin } from './migratePlugin'
import { type PluginStorage, pluginStorage } from './pluginStorage'

const CATEGORIES = ['node', 'provider', 'agent', 'workflow', 'asset', 'template', 'storage', 'history', 'ui']
/** How long other steps wait for a plugin's start, or for its `onunload`. */
const PATIENCE_MS = 2000

export interface PluginState {
	id: string
	loaded: boolean
	isStarting: boolean
	/** The plugin has no code for pages. */
	dataOnly?: true
	loadedAt?: number
	lastError?: string
	manifest?: Pick<PluginManifest, 'name' | 'version' | 'permissions' | 'trust'>
}

/** What the manager gave to a plugin's code, and the cleanups that the code has registered. */
interface Given {
	storage: PluginStorage
	context: PluginContext
	cleanups: (() => unknown)[]
}

type Stage =
	| { is: 'off' }
	/** `giveUpSoon` ends the start after `PATIENCE_MS`, so a plugin that never finishes it can still be disabled. */
	| { is: 'starting'; manifest: PluginManifest; given: Given; giveUpSoon(): void }
	| { is: 'running'; manifest: PluginManifest; given: Given; instance: PluginInstance; since: number }
	/** The plugin has no code for pages. */
	| { is: 'dataOnly'; manifest: PluginManifest }
	| { is: 'failed'; manifest: PluginManifest; error: string }

interface Plugin {
	stage: Stage
	/** Runs the changes of this plugin one after another, in the order of the calls. */
	inTurn: ReturnType<typeof fewAtOnce>
}

type Notify = (message: string, level?: ToastKind) => void

/** The plugins of this page. */
export class PluginManager {
	#plugins = new Map<string, Plugin>()
	#wired: Partial<CanvasSubsystems> = {}
	#changes = createChanges()
	#notify: Notify = (message) => console.info(`[plugin] ${message}`)
	#startInTurn = fewAtOnce(Number.POSITIVE_INFINITY)

	setNotify(notify: Notify): void {
		this.#notify = notify
	}

	/** From now on plugins start one after another, to find out which of them blocks the page. */
	startOneByOne(): void {
		this.#startInTurn = fewAtOnce(1)
	}

	subscribe = this.#changes.subscribe
	/** Another number after each change. */
	revision = this.#changes.revision

	getState = (id: string): PluginState => {
		const stage: Stage = this.#plugins.get(id)?.stage ?? { is: 'off' }
		return {
			id,
			loaded: isLoaded(stage),
			isStarting: stage.is === 'starting',
			...(stage.is === 'dataOnly' && { dataOnly: true }),
			loadedAt: stage.is === 'running' ? stage.since : undefined,
			lastError: stage.is === 'failed' ? stage.error : undefined,
			manifest: stage.is === 'off' ? undefined : stage.manifest,
		}
	}

	listStates = (): PluginState[] =>
		[...this.#plugins.keys()].map(this.getState).filter(({ loaded, lastError }) => loaded || lastError !== undefined)

	/**
	 * Loads the plugin. If another version is loaded, that one is unloaded first. `isQuiet` suppresses the plugin's
	 * notices while it starts. If loading fails, the returned state says why.
	 */
	enable(manifest: PluginManifest, { isQuiet = false } = {}): Promise<PluginState> {
		const { id, version, categories = [] } = manifest
		return this.#change(id, async (plugin) => {
			const { stage } = plugin
			if (isLoaded(stage) && stage.manifest.version === version) return this.getState(id)
			await unload(id, plugin)
			forgetPluginFaults(id)
			await this.#load(
				{ ...manifest, categories: categories.filter((one) => CATEGORIES.includes(one)) },
				plugin,
				isQuiet,
			)
			this.#changes.tell()
			return this.getState(id)
		})
	}

	disable(id: string): Promise<void> {
		return this.#change(id, async (plugin) => {
			const wasOff = plugin.stage.is === 'off'
			await unload(id, plugin)
			if (!wasOff) this.#changes.tell()
		})
	}

	/** Hands over what only the canvas window has, to the loaded plugins and to those that load later. */
	wire(subsystems: Partial<CanvasSubsystems>): void {
		Object.assign(this.#wired, subsystems)
		for (const { stage } of this.#plugins.values()) if ('given' in stage) stage.given.context._wire(subsystems)
	}

	#pluginOf(id: string): Plugin {
		const plugin = this.#plugins.get(id) ?? { stage: { is: 'off' }, inTurn: fewAtOnce(1) }
		this.#plugins.set(id, plugin)
		return plugin
	}

	#change<Result>(id: string, change: (plugin: Plugin) => Promise<Result>): Promise<Result> {
		const plugin = this.#pluginOf(id)
		if (plugin.stage.is === 'starting') plugin.stage.giveUpSoon()
		return plugin.inTurn(() => change(plugin))
	}

	async #load(manifest: PluginManifest, plugin: Plugin, isQuiet: boolean): Promise<void> {
		const { id, main } = manifest
		if (!main) {
			plugin.stage = { is: 'dataOnly', manifest }
			return
		}
		const stopping = new AbortController()
		const giveUp = () => stopping.abort(new Error(`plugin "${id}" was stopped before its onload() had ended`))
		const notify: Notify = (...notice) => (isQuiet && plugin.stage.is === 'starting') || this.#notify(...notice)
		const given = this.#give(manifest, notify)
		plugin.stage = { is: 'starting', manifest, given, giveUpSoon: () => void setTimeout(giveUp, PATIENCE_MS) }
		this.#changes.tell()
		try {
			const instance = await unlessStopped(stopping.signal, this.#start(manifest, given, stopping.signal))
			plugin.stage = { is: 'running', manifest, given, instance, since: Date.now() }
		} catch (failure) {
			const error = errorText(failure)
			await unload(id, plugin)
			plugin.stage = { is: 'failed', manifest, error }
			tellPluginFault(id, error)
		}
	}

	#give(manifest: PluginManifest, notify: Notify): Given {
		const storage = pluginStorage(manifest.id)
		const cleanups: Given['cleanups'] = []
		const registerCleanup = (cleanup: () => unknown) => void cleanups.push(cleanup)
		const context = buildPluginContext(manifest, { storage, notify, registerCleanup })
		context._wire(this.#wired)
		return { storage, context, cleanups }
	}

	async #start(manifest: PluginManifest, { storage, context }: Given, signal: AbortSignal): Promise<PluginInstance> {
		const { starting } = await this.#startInTurn(async () => {
			signal.throwIfAborted()
			loadingMark.set(manifest.id)
			const starting = loadPluginModule(manifest, context, ({ migrations }) =>
				migratePlugin(manifest, storage, migrations),
			)
			await atMost(PATIENCE_MS, starting).catch(() => {})
			loadingMark.clear(manifest.id)
			return { starting }
		})
		return await starting
	}
}

const isLoaded = (stage: Stage) => stage.is === 'running' || stage.is === 'dataOnly'

/**
 * Calls the plugin's `onunload` if it is running, runs its cleanups and removes its controls. Its node types, agents,
 * workflows and templates stay until the page is closed or reloaded.
 */
async function unload(id: string, plugin: Plugin): Promise<void> {
	const { stage } = plugin
	if (stage.is === 'running') await attemptFor(id, 'onunload()', () => atMost(PATIENCE_MS, stage.instance.onunload?.()))
	if ('given' in stage) for (const cleanup of stage.given.cleanups) await attemptFor(id, 'cleanup', cleanup)
	plugin.stage = { is: 'off' }
	pluginUiRegistry.unregisterPlugin(id)
	clearPluginNodeUi(id)
}

/** Waits for `waited`, but at most `ms` milliseconds. */
async function atMost(ms: number, waited: unknown): Promise<void> {
	let timer: ReturnType<typeof setTimeout> | undefined
	const patience = new Promise((resolve) => {
		timer = setTimeout(resolve, ms)
	})
	await Promise.race([waited, patience]).finally(() => clearTimeout(timer))
}

function unlessStopped<Result>(signal: AbortSignal, task: Promise<Result>): Promise<Result> {
	return new Promise((resolve, reject) => {
		signal.addEventListener('abort', () => reject(signal.reason))
		task.then(resolve, reject)
	})
}

export const pluginManager = new PluginManager()
