/*
 * Joins a node's name, type and state into one line of text, leaving out the parts that are empty
 * or would repeat the name.
 */
import { type CanvasNode, nodeDisplayName } from '#shared'
import type { TextKey, Translate } from '../../core/locale'
import { getBuiltinUi } from '../registry/nodeRegistry'
import { typeDisplayName } from '../registry/typeNames'

const STATES: Partial<Record<string, TextKey>> = {
	'waiting-upstream': 'canvas.waitingForInputs',
	queued: 'canvas.generating',
	active: 'canvas.generating',
	failed: 'video.generateFailed',
}

/** The name of a node for screen readers, with its type and its state. */
export function spokenName(node: CanvasNode, t: Translate): string {
	const name = nodeDisplayName(node)
	const type = typeDisplayName(node.type)
	// A status from the table wins; `isBlank` is asked only without one.
	const state = STATES[String(node.data?.status)] ?? (getBuiltinUi(node.type)?.isBlank(node) && 'canvas.node.empty')
	// A node named "video" of the type "Video" is announced once.
	return [name, name.toLowerCase() !== type.toLowerCase() && type, state && t(state)].filter(Boolean).join(', ')
}
