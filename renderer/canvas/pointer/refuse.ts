import type { CanvasEdge, CanvasNode } from '#shared'
import { type TextKey, translateStored } from '../../core/locale'
import { validateConnection } from '../connections/validateConnection'
import { useView } from '../store'

const REFUSAL_MS = 3200
let timer: ReturnType<typeof setTimeout> | undefined

/** Asks `validateConnection` whether one node may lead to another. If not, a banner says why for a moment. */
export function mayConnect(
	source: CanvasNode,
	target: CanvasNode,
	edges: readonly CanvasEdge[],
	otherwise: Extract<TextKey, 'canvas.connect.defaultRefuse' | 'canvas.connect.directionRefuse'>,
): boolean {
	const check = validateConnection(source, target, edges)
	if (check.valid) return true
	useView.setState({ refusal: check.reason || translateStored(otherwise) })
	clearTimeout(timer)
	timer = setTimeout(() => useView.setState({ refusal: undefined }), REFUSAL_MS)
	return false
}
