/*
 * Wraps a plugin's context in one flat object of functions. Canvas calls are looked up by name
 * when they run, and calls without a counterpart only show a warning. The plugin's state is loaded
 * once, before the object is returned, so that reading it needs no `await`; each change updates
 * the copy in memory and then saves all of it.
 */
import type { ToastKind } from '../../ui'
import type { CanvasFacade } from '../canvas/canvasFacade'
import type { PluginContext } from '../context/buildPluginContext'

type State = Record<string, unknown>

/** The older, flat API, for plugins that are written in the playground. */
export async function createPlaygroundApi(context: PluginContext) {
	const { storage, ui, registerCleanup } = context
	// A failed load counts as nothing stored, so the plugin still starts.
	const stored = await storage.load().catch(() => undefined)
	// Only a plain record can be merged by key, so an array, `null` or a single value gives way to
	// an empty state.
	let state: State = typeof stored === 'object' && stored !== null && !Array.isArray(stored) ? { ...stored } : {}

	/** Reads `context.canvas` at each call, because it is replaced once the board is loaded. */
	const ofCanvas = <Name extends keyof CanvasFacade>(name: Name): CanvasFacade[Name] => {
		const call = (...args: unknown[]) => (context.canvas[name] as (...args: unknown[]) => unknown)(...args)
		return call as CanvasFacade[Name]
	}
	/** Returns an empty list where there is no canvas, because the same code runs in all windows. */
	const listOfCanvas =
		<Entry>(read: () => Entry[] | undefined) =>
		(): Entry[] =>
			read() ?? []
	const ignored = (name: string) => () =>
		ui.notify(`api.${name}() has no real-runtime equivalent and was ignored`, 'warning')

	return {
		getNodes: listOfCanvas(ofCanvas('getNodes')),
		getEdges: listOfCanvas(ofCanvas('getEdges')),
		getLayers: listOfCanvas(ofCanvas('getLayers')),
		getViewport: ofCanvas('getViewport'),
		setViewport: ofCanvas('setViewport'),
		setSelectedNodeIds: ofCanvas('selectNodes'),
		setSelectedEdgeId: ignored('setSelectedEdgeId'),
		freezeEvents: ofCanvas('freezeEvents'),
		resumeEvents: ofCanvas('resumeEvents'),
		runAtomic: ofCanvas('runAtomic'),
		screenToCanvas: ofCanvas('screenToCanvas'),
		canvasToScreen: ofCanvas('canvasToScreen'),
		addNode: ofCanvas('addNode'),
		updateNode: ofCanvas('updateNode'),
		deleteNode: ofCanvas('deleteNode'),
		addEdge: ofCanvas('addEdge'),
		deleteEdge: ofCanvas('deleteEdge'),
		executeAutoLayout: ofCanvas('executeAutoLayout'),
		notify: (message: string, level?: ToastKind) => ui.notify(message, level),
		applyTheme: ignored('applyTheme'),
		onUnload: registerCleanup,
		// Without a key this returns the current state object. A change makes a new object, so one
		// that was fetched earlier keeps its old values.
		getPluginState: (key?: string): unknown => (key === undefined ? state : state[key]),
		setPluginState(change: string | State, value?: unknown): void {
			// With { runs: 1 } stored, ('runs', 2) gives { runs: 2 }, and ({ size: 3 }) adds a
			// second key beside `runs`.
			state = { ...state, ...(typeof change === 'string' ? { [change]: value } : change) }
			// Nothing waits for the save: the new value can be read at once, and a failure is only
			// logged.
			storage.save(state).catch((error) => console.error(`[plugin] ${context.pluginId} state was not saved:`, error))
		},
		hotReload: ignored('hotReload'),
	}
}
