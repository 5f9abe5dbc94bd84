import type { TextKey } from '../core/locale'

export const DEFAULT_NODE_COLOR = '#3b82f6'
export const DEFAULT_FRAME_COLOR = '#6366f1'
export const DEFAULT_EDGE_COLOR = '#94a3b8'

/** The colours that the user can give to nodes and edges with one click. */
export const COLOR_CHOICES: readonly (readonly [label: TextKey, color: string])[] = [
	['node.overlay.color.blue', '#3b82f6'],
	['node.overlay.color.violet', '#8b5cf6'],
	['node.overlay.color.green', '#10b981'],
	['node.overlay.color.pink', '#ec4899'],
	['node.overlay.color.amber', '#f59e0b'],
	['node.overlay.color.cyan', '#06b6d4'],
	['node.overlay.color.rose', '#f43f5e'],
]
