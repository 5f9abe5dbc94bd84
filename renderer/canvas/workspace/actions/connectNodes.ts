import type { CanvasNode, PortSide } from '#shared'
import { translateStored } from '../../../core/locale'
import { hasWiredStyle, validateConnection } from '../../connections/validateConnection'
import { DEFAULT_EDGE_COLOR } from '../../defaultColors'
import { nodeById, useCanvas } from '../../store'
import { playSound, showToast } from '../feedback'
import { edit } from '../steps'
import { layerColor, newEdge } from './place'

export function connectNodes(
	sourceId: string,
	targetId: string,
	sourcePort: PortSide = 'right',
	targetPort: PortSide = 'left',
): void {
	const source = nodeById(sourceId)
	const target = nodeById(targetId)
	const refusal = source && target && refusalOf(source, target)
	if (refusal) {
		showToast(refusal, 'error')
		return
	}
	const color = layerColor(source) ?? DEFAULT_EDGE_COLOR
	edit({ edges: [...useCanvas.getState().edges, newEdge({ sourceId, targetId, sourcePort, targetPort, color })] })
	showToast(translateStored('canvas.toast.connectionSuccess'), 'success')
	playSound('connect')
}

function refusalOf(source: CanvasNode, target: CanvasNode): string | undefined {
	const { nodes, edges } = useCanvas.getState()
	const check = validateConnection(source, target, edges)
	if (!check.valid) return check.reason || translateStored('canvas.toast.connectionInvalid')
	const isSecondStyle = source.type === 'style' && hasWiredStyle(target.id, nodes, edges)
	return isSecondStyle ? translateStored('canvas.toast.styleLimit') : undefined
}
