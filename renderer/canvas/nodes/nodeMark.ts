import type { CanvasNode } from '#shared'
import type { ViewState } from '../store'

/** What people want to see of a node at any zoom: that it is at work, or has failed. */
export type NodeMark = 'working' | 'failed'

export function markOf({ id, data }: CanvasNode, working: ViewState['workingNodeIds']): NodeMark | undefined {
	if (data?.status === 'active' || working?.has(id)) return 'working'
	return data?.status === 'failed' ? 'failed' : undefined
}
