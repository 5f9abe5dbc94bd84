export const DEFAULT_NODE_COLOR = '#3b82f6'
export const DEFAULT_FRAME_COLOR = '#6366f1'
export const DEFAULT_EDGE_COLOR = '#94a3b8'
