/*
 * Puts a few canvas functions on the global object. They are called afresh each time, so they show
 * the board as it is then and not as it was when the globals were set.
 */
import { selectionAccess } from './canvasEvents'
import { canvasHostApi } from './canvasHostApi'

const PROMPT_START = 60

/**
 * A prompt of 60 characters stays whole, and one of 61 is cut to 60 plus an ellipsis. Values that
 * aren't strings pass through unchanged.
 */
const promptStart = (prompt: unknown): unknown =>
	typeof prompt === 'string' && prompt.length > PROMPT_START ? `${prompt.slice(0, PROMPT_START)}…` : prompt

/**
 * Lists only the names of the data's keys, which keeps large values out of the output.
 */
const debugBoard = () => ({
	nodes: canvasHostApi.getNodes().map(({ id, type, label, data = {} }) => ({
		id,
		type,
		label,
		dataKeys: Object.keys(data),
		styleName: data.styleName,
		presetId: data.presetId ?? null,
		positivePrompt: promptStart(data.positivePrompt),
	})),
	edges: canvasHostApi.getEdges().map(({ id, sourceId, targetId }) => ({ id, source: sourceId, target: targetId })),
})

const nodeNames = () => canvasHostApi.getNodes().map(({ id, type, label }) => ({ id, type, label }))

/** For scripts and for looking into a running window from its console. */
const globals = {
	demoAddNode: canvasHostApi.addNode,
	demoSelection: { get: selectionAccess.getSelectedNodeIds, onChange: selectionAccess.subscribe },
	demoCanvasNodes: canvasHostApi.getNodes,
	__VELLORA_DEBUG_BOARD__: debugBoard,
	__VELLORA_PLUGIN_HOST__: {
		canvas: {
			getNodes: nodeNames,
			subscribeNodes(listener: (nodes: ReturnType<typeof nodeNames>) => void): () => void {
				listener(nodeNames())
				return () => {}
			},
		},
	},
}

export const setPageGlobals = (): void => void Object.assign(globalThis, globals)
