import type { CanvasNode } from '#shared'
import type { ViewState } from '../store'

/** The state of a node that can still be seen when the board is zoomed out. */
export type NodeMark = 'working' | 'failed'

export function markOf({ id, data }: CanvasNode, working: ViewState['workingNodeIds']): NodeMark | undefined {
	if (data?.status === 'active' || working?.has(id)) return 'working'
	return data?.status === 'failed' ? 'failed' : undefined
}
