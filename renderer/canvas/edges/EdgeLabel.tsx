/*
 * Shows an edge's text at a given point, or a field to change it, as `isEdited` says. A commit
 * sends the trimmed text to `onUpdateEdge`. Closing the field is a separate step, which clears
 * `editedEdgeId` in the view store.
 */
import type { CanvasEdge, Point } from '#shared'
import { useLocale } from '../../core/locale'
import { InlineEditor } from '../nodes/InlineEditor'
import { useView } from '../store'
import { useCallbacks } from '../view/CallbacksContext'

/** The pill grows with its text up to this width. */
const MAX_WIDTH = 320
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
	// Moves the origin to the point, so each box is centred by starting at minus half its size:
	// the field of 140 by 32 at -70, -16, and the pill's at -160, -11.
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
	return (
		<foreignObject
			className="edge-label-place"
			transform={place}
			x={-MAX_WIDTH / 2}
			y={-PILL_HEIGHT / 2}
			width={MAX_WIDTH}
			height={PILL_HEIGHT}
		>
			<div className="edge-label" data-empty={!edge.label || undefined} style={{ borderColor: stroke }}>
				{edge.label || t('canvas.edge.labelPlaceholder')}
			</div>
		</foreignObject>
	)
}
