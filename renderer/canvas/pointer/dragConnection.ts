import type { PortSide } from '#shared'
import { nodeById, useCanvas, useView } from '../store'
import type { CanvasCallbacks } from '../view/callbacks'
import { followPointer } from './followPointer'
import { mayConnect } from './refuse'

export interface Port {
	nodeId: string
	port: PortSide
}

export function portOf(target: EventTarget | null): Port | undefined {
	const element = target instanceof Element ? target.closest('[data-port]') : undefined
	const nodeId = element?.closest('[data-node-id]')?.getAttribute('data-node-id')
	return nodeId ? { nodeId, port: element?.getAttribute('data-port') as PortSide } : undefined
}

/** An edge leads from an output to an input, whichever of them it was drawn from. */
export const inFlow = (from: Port, to: Port): [source: Port, target: Port] =>
	from.port === 'left' && to.port === 'right' ? [to, from] : [from, to]

/** Draws a connection from a port; let go on a port of another node, it becomes an edge or says why not. */
export function dragConnection(from: Port, callbacks: CanvasCallbacks): void {
	useView.setState({ connecting: from })
	followPointer({
		onMove() {},
		onEnd(event) {
			useView.setState({ connecting: undefined })
			const to = portOf(event?.target ?? null)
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
