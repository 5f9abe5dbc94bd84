import type { CanvasNode } from '#shared'
import { useLocale } from '../../app/locale'
import { useCanvas } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import { useIsLocked, useIsSelected } from './nodeState'

const TEXTS = {
	node: { label: undefined, title: 'canvas.resize.title' },
	frame: { label: 'Resize frame', title: 'frameNode.dragToResize' },
	group: { label: 'Resize group', title: 'groupNode.dragToResize' },
} as const

/** The square at the lower right corner of a selected node. */
export function ResizeHandle({ node, kind }: { node: CanvasNode; kind: keyof typeof TEXTS }) {
	const { t } = useLocale()
	const { onUpdateNodeSize } = useCallbacks()
	const isSelected = useIsSelected(node.id)
	const isLocked = useIsLocked(node)
	const isSelecting = useCanvas((canvas) => canvas.toolMode === 'select')
	if (!onUpdateNodeSize || !isSelected || isLocked || !isSelecting) return null
	const { label, title } = TEXTS[kind]
	return (
		<button
			type="button"
			tabIndex={-1}
			className="resize-handle"
			data-resize
			aria-label={label ?? t('canvas.resize.label')}
			title={t(title)}
		/>
	)
}
