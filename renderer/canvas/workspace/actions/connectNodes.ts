/*
 * Adds a wire between two nodes as one undo step. A refused wire changes nothing and only shows
 * the reason as an error.
 */
import type { PortSide } from '#shared'
import { translateStored } from '../../../core/locale'
import { refuseWire } from '../../connections/validateConnection'
import { whyOnlyLine } from '../../connections/wires'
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
	const refusal = source && target && refuseWire(source, target, useCanvas.getState())
	if (refusal) {
		showToast(refusal, 'error')
		return
	}
	const color = layerColor(source) ?? DEFAULT_EDGE_COLOR
	edit({ edges: [...useCanvas.getState().edges, newEdge({ sourceId, targetId, sourcePort, targetPort, color })] })
	// An allowed wire may still be one that its target doesn't use. `whyOnlyLine` then returns the
	// reason, which is shown instead of the success message, but the wire stays.
	const line = source && target && whyOnlyLine(source, target)
	if (line) showToast(line)
	else showToast(translateStored('canvas.toast.connectionSuccess'), 'success')
	playSound('connect')
}
