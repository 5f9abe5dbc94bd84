import type { CanvasEdge, Point } from '#shared'
import { useLocale } from '../../app/locale'
import { InlineEditor } from '../nodes/InlineEditor'
import { useView } from '../store'
import { useCallbacks } from '../view/CallbacksContext'

const PILL_HEIGHT = 22

interface EdgeLabelProps {
	edge: CanvasEdge
	at: Point
	stroke: string
	isEdited: boolean
}

/** The pill on the middle of an edge, or the field that edits it. */
export function EdgeLabel({ edge, at, stroke, isEdited }: EdgeLabelProps) {
	const { t } = useLocale()
	const { onUpdateEdge } = useCallbacks()
	const place = `translate(${at.x} ${at.y})`
	if (isEdited) {
		return (
			<foreignObject transform={place} x={-70} y={-16} width={140} height={32}>
				<InlineEditor
					value={edge.label}
					placeholder={t('canvas.edge.labelInput')}
					onCommit={(label) => onUpdateEdge(edge.id, { label: label.trim() })}
					onClose={() => useView.setState({ editedEdgeId: undefined })}
				/>
			</foreignObject>
		)
	}
	const width = Math.max(edge.label.length * 7 + 20, 56)
	return (
		<g className="edge-label" transform={place}>
			<rect
				x={-width / 2}
				y={-PILL_HEIGHT / 2}
				width={width}
				height={PILL_HEIGHT}
				rx={PILL_HEIGHT / 2}
				stroke={stroke}
			/>
			<text y={3.5} className={edge.label ? undefined : 'edge-label-empty'}>
				{edge.label || t('canvas.edge.labelPlaceholder')}
			</text>
		</g>
	)
}
