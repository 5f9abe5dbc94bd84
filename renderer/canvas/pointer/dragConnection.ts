import { isContainer, type PortSide } from '#shared'
import { nodeById, useCanvas, useView } from '../store'
import type { CanvasCallbacks } from '../view/callbacks'
import { followPointer } from './followPointer'
import { elementUnderEdges } from './hitBoard'
import { mayConnect } from './refuse'

export interface Port {
	nodeId: string
	port: PortSide
}

export function portOf(target: EventTarget | null | undefined): Port | undefined {
	const element = target instanceof Element ? target.closest('[data-port]') : undefined
	const nodeId = element?.closest('[data-node-id]')?.getAttribute('data-node-id')
	return nodeId ? { nodeId, port: element?.getAttribute('data-port') as PortSide } : undefined
}

/** Turns a connection around if the user has drawn it from an input to an output. */
export const inFlow = (from: Port, to: Port): [source: Port, target: Port] =>
	from.port === 'left' && to.port === 'right' ? [to, from] : [from, to]

/**
 * The port that a connection was dropped on. Elsewhere on a node that is no group or frame, the port that fits `from`.
 */
function portUnder(event: PointerEvent, from: Port): Port | undefined {
	const under = elementUnderEdges(event)
	const nodeId = under?.closest('[data-node-id]')?.getAttribute('data-node-id')
	const node = nodeId && nodeById(nodeId)
	return portOf(under) ?? (node && !isContainer(node) ? { nodeId, port: oppositeOf(from.port) } : undefined)
}

export const oppositeOf = (port: PortSide): PortSide => (port === 'left' ? 'right' : 'left')

/** Lets the user draw a connection from a port to another node. If the two can't be connected, the user is told why. */
export function dragConnection(from: Port, callbacks: CanvasCallbacks): void {
	useView.setState({ connecting: from })
	followPointer({
		onMove() {},
		onEnd(event) {
			useView.setState({ connecting: undefined })
			const to = event && portUnder(event, from)
			if (!to || to.nodeId === from.nodeId) return
			const [{ nodeId: sourceId, port: sourcePort }, { nodeId: targetId, port: targetPort }] = inFlow(from, to)
			const source = nodeById(sourceId)
			const target = nodeById(targetId)
			if (!source || !target) return
			if (mayConnect(source, target, useCanvas.getState().edges, 'canvas.connect.directionRefuse'))
				callbacks.onAddEdge(sourceId, targetId, sourcePort, targetPort)
		},
	})
}
