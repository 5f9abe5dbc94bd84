import type { NodeData } from './nodeData'

/**
 * What one canvas holds. Nodes, edges and layers may have further keys, for example from plugins. Code that copies a
 * record has to keep these.
 */
export interface Board {
	nodes: CanvasNode[]
	edges: CanvasEdge[]
	layers: Layer[]
	activeLayerId?: string
	viewport?: Viewport
	/** Stamped by the main process on every write. */
	updatedAt?: number
}

/** What pages get in place of a board whose file is damaged or holds no board. */
export interface LostBoard {
	nodes?: undefined
	updatedAt: number
}

export interface CanvasNode {
	id: string
	type: string
	label: string
	/** Shown in place of the label when it holds more than blanks. */
	name?: string
	description?: string
	/** Relative to the parent when `parentId` names an existing node, else absolute. */
	x: number
	y: number
	width: number
	height: number
	/** Empty for a node on no layer, which is always shown. Loading the board moves it to the first layer. */
	layerId: string
	parentId?: string
	color?: string
	icon?: string
	/** Settings of the type and the state of its generation; containers usually have none. */
	data?: NodeData
	collapsed?: boolean
	locked?: boolean
}

export type PortSide = 'top' | 'right' | 'bottom' | 'left'

export interface CanvasEdge {
	id: string
	sourceId: string
	targetId: string
	sourcePort?: PortSide
	targetPort?: PortSide
	label: string
	/** Empty: the colour of the source node's layer. */
	color: string
	animated: boolean
	style: 'curved' | 'straight'
	width?: number
}

export interface Layer {
	id: string
	name: string
	visible: boolean
	locked: boolean
	color: string
}

/** A canvas point p is shown at p × zoom + (x, y) from the top-left corner of the canvas container. */
export interface Viewport {
	x: number
	y: number
	zoom: number
}

export interface Point {
	x: number
	y: number
}

export interface Rect extends Point {
	width: number
	height: number
}
