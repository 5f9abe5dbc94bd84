import { errorText, type PluginManifest, tasksInTurn } from '#shared'
import { createChanges } from '../../contributions/registries/createChanges'
import { clearPluginNodeUi } from '../../contributions/registries/nodeUiContributions'
import { pluginUiRegistry } from '../../contributions/registries/pluginUiRegistry'
import type { ToastKind } from '../../ui'
import type { CanvasSubsystems } from '../canvas/canvasSubsystems'
import { buildPluginContext, type PluginContext } from '../context/buildPluginContext'
import { loadingMark } from './loadingMark'
import { loadPluginModule, type PluginInstance } from './loadPluginModule'
import { migratePlugin } from './migratePlugin'
import { pluginStorage } from './pluginStorage'

const CATEGORIES = ['node', 'provider', 'agent', 'workflow', 'asset', 'template', 'storage', 'history', 'ui']
/** A plugin that never says that it has started, or ended, holds up nobody for longer. */
const PATIENCE_MS = 2000

export interface PluginState {
	id: string
	loaded: boolean
	/** It has no code for pages. */
	dataOnly?: true
	loadedAt?: number
	lastError?: string
	manifest?: Pick<PluginManifest, 'name' | 'version' | 'permissions' | 'trust'>
}

interface Loaded {
	version: string
	instance?: PluginInstance
}

type Notify = (message: string, level?: ToastKind) => void

/** The plugins of this page. Each has a queue of its own: what happens to it happens in the order in which it was asked. */
export class PluginManager {
	#loaded = new Map<string, Loaded>()
	#contexts = new Map<string, PluginContext>()
	#cleanups = new Map<string, (() => unknown)[]>()
	#errors = new Map<string, string>()
	#loadedAt = new Map<string, number>()
	#manifests = new Map<string, PluginState['manifest']>()
	#queues = new Map<string, Promise<unknown>>()
	#giveUp = new Map<string, () => void>()
	#wired: Partial<CanvasSubsystems> = {}
	#changes = createChanges()
	#notify: Notify = (message) => console.info(`[plugin] ${message}`)
	/** One starts after the other: so it is known which of them blocks the page, if one does. */
	#inTurn = tasksInTurn(1)

	setNotify(notify: Notify): void {
		this.#notify = notify
	}

	subscribe = this.#changes.subscribe
	/** Another number after each change. */
	revision = this.#changes.revision

	getState = (id: string): PluginState => {
		const loaded = this.#loaded.get(id)
		return {
			id,
			loaded: loaded !== undefined,
			...(loaded && !loaded.instance && { dataOnly: true }),
			loadedAt: this.#loadedAt.get(id),
			lastError: this.#errors.get(id),
			manifest: this.#manifests.get(id),
		}
	}

	listStates = (): PluginState[] => [...new Set([...this.#loaded.keys(), ...this.#errors.keys()])].map(this.getState)

	/** Loads the plugin; another version takes the place of the loaded one. Never throws: the state tells what went wrong. */
	enable(manifest: PluginManifest): Promise<PluginState> {
		return this.#queue(manifest.id, async () => {
			const { id, name, version, permissions, trust } = manifest
			if (this.#loaded.get(id)?.version === version) return this.getState(id)
			await this.#unload(id)
			this.#manifests.set(id, { name, version, permissions, trust })
			await this.#load({
				...manifest,
				categories: (manifest.categories ?? []).filter((one) => CATEGORIES.includes(one)),
			})
			this.#changes.tell()
			return this.getState(id)
		})
	}

	disable(id: string): Promise<void> {
		return this.#queue(id, async () => {
			const isKnown = this.#loaded.has(id) || this.#errors.has(id)
			await this.#unload(id)
			if (isKnown) this.#changes.tell()
		})
	}

	/** Hands what only the canvas window has to every plugin, and to those that come later. */
	wire(subsystems: Partial<CanvasSubsystems>): void {
		Object.assign(this.#wired, subsystems)
		for (const context of this.#contexts.values()) context._wire(subsystems)
	}

	#queue<Result>(id: string, task: () => Promise<Result>): Promise<Result> {
		this.#giveUp.get(id)?.()
		const done = (this.#queues.get(id) ?? Promise.resolve()).then(task)
		this.#queues.set(
			id,
			done.catch(() => {}),
		)
		return done
	}

	async #load(manifest: PluginManifest): Promise<void> {
		const { id, version } = manifest
		if (!manifest.main) {
			this.#loaded.set(id, { version })
			return
		}
		const stopping = new AbortController()
		const giveUp = () => stopping.abort(new Error(`plugin "${id}" was stopped before its onload() had ended`))
		// Whoever wants it gone doesn't wait until it has started, should it never do so.
		this.#giveUp.set(id, () => setTimeout(giveUp, PATIENCE_MS))
		try {
			const instance = await unlessStopped(stopping.signal, this.#startInTurn(manifest, stopping.signal))
			this.#loaded.set(id, { version, instance })
			this.#loadedAt.set(id, Date.now())
		} catch (error) {
			await this.#unload(id)
			this.#errors.set(id, errorText(error))
		} finally {
			this.#giveUp.delete(id)
		}
	}

	async #startInTurn(manifest: PluginManifest, signal: AbortSignal): Promise<PluginInstance> {
		const start = async () => {
			signal.throwIfAborted()
			loadingMark.set(manifest.id)
			const starting = this.#start(manifest)
			await atMost(PATIENCE_MS, starting).catch(() => {})
			loadingMark.clear()
			return { starting }
		}
		return await (await this.#inTurn(start)).starting
	}

	async #start(manifest: PluginManifest): Promise<PluginInstance> {
		const { id } = manifest
		const storage = pluginStorage(id)
		const cleanups: (() => unknown)[] = []
		this.#cleanups.set(id, cleanups)
		const context = buildPluginContext(manifest, {
			storage,
			notify: this.#notify,
			registerCleanup: (cleanup) => void cleanups.push(cleanup),
		})
		this.#contexts.set(id, context)
		context._wire(this.#wired)
		return await loadPluginModule(manifest, context, ({ migrations }) => migratePlugin(manifest, storage, migrations))
	}

	/** Leaves nothing of the plugin behind, also where it got only half-way. */
	async #unload(id: string): Promise<void> {
		const { instance } = this.#loaded.get(id) ?? {}
		await attempt(`[plugin] ${id} onunload() threw:`, () => atMost(PATIENCE_MS, instance?.onunload?.()))
		for (const cleanup of this.#cleanups.get(id) ?? []) await attempt(`[plugin] ${id} cleanup threw:`, cleanup)
		for (const kept of [this.#loaded, this.#contexts, this.#cleanups, this.#errors]) kept.delete(id)
		pluginUiRegistry.unregisterPlugin(id)
		clearPluginNodeUi(id)
	}
}

async function attempt(failure: string, run: () => unknown): Promise<void> {
	try {
		await run()
	} catch (error) {
		console.error(failure, error)
	}
}

/** Waits for it, but no longer than that. */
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
