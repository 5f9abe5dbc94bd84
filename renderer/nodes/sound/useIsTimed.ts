import type { AiTask, CanvasNode } from '#shared'
import { runnerOf, useRunners } from '../models'

/**
 * Vendors that can't be asked for a length. Their speech is as long as its text, and they choose how long a song is.
 */
const UNTIMED_VENDORS = new Set(['minimax', 'doubao-web'])

/** Can the user choose how long the node's sound will be? `false` as long as the vendor isn't known. */
export function useIsTimed(node: CanvasNode, task: AiTask): boolean {
	const type = useRunners((runners) => runnerOf(node, task, runners).type)
	return type !== undefined && !UNTIMED_VENDORS.has(type)
}
