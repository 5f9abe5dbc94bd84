/*
 * Renders the resize button of a node, frame or group, or nothing while it can't be resized. The
 * button has no handlers of its own, only the `data-resize` mark.
 */
import { useLocale } from '../../core/locale'
import { useCanvas } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import type { NodeView } from './nodeViews'

/**
 * The keys of this table are also the allowed values of `kind`, so a new kind needs its texts here
 * first.
 */
const TEXTS = {
	node: { label: 'canvas.resize.label', title: 'canvas.resize.title' },
	frame: { label: 'frameNode.resize', title: 'frameNode.dragToResize' },
	group: { label: 'groupNode.resize', title: 'groupNode.dragToResize' },
} as const

/** The square at the lower right corner of a selected node. */
export function ResizeHandle({ view, kind }: { view: NodeView; kind: keyof typeof TEXTS }) {
	const { t } = useLocale()
	const { onUpdateNodeSize } = useCallbacks()
	const isSelecting = useCanvas((canvas) => canvas.toolMode === 'select')
	// All four conditions have to hold: a callback for the size, a selected node, no lock, and the
	// select tool. Frames and groups rely on this check, since they include the handle without
	// testing the selection.
	if (!onUpdateNodeSize || !view.isSelected || view.isLocked || !isSelecting) return null
	const { label, title } = TEXTS[kind]
	return (
		<button type="button" tabIndex={-1} className="resize-handle" data-resize aria-label={t(label)} title={t(title)} />
	)
}
