import type { AiTask, CanvasNode } from '#shared'
import { runnerOf, useRunners } from '../models'

/** Their speech takes as long as its text, and their songs as long as they like. */
const UNTIMED_VENDORS = new Set(['minimax', 'doubao-web'])

/** Whether a length can be asked of who makes the node's sound. It can't while nobody is known. */
export function useIsTimed(node: CanvasNode, task: AiTask): boolean {
	const type = useRunners((runners) => runnerOf(node, task, runners).type)
	return type !== undefined && !UNTIMED_VENDORS.has(type)
}
