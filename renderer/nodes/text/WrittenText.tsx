import { type MouseEvent, type PointerEvent, useRef } from 'react'
import type { CanvasNode } from '#shared'
import { isLocked } from '../../canvas/pointer/dragNode'
import { distance } from '../../canvas/pointer/followPointer'
import { useCanvas, useView } from '../../canvas/store'
import { useLocale } from '../../core/locale'
import { LazyMarkdown } from '../../ui'
import { KeepEvents } from '../bodies/KeepEvents'
import { nodeText } from './nodeText'
import { openTextMenu, startTyping } from './textModes'

const CLICK_TOLERANCE_PX = 4

/** Shows the formatted text. A click opens it for typing, and a drag moves the node. */
export function WrittenText({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const press = useRef<PointerEvent>(undefined)

	const openByClick = (event: MouseEvent) => {
		// Links in the text aren't opened.
		event.preventDefault()
		const isClick = press.current && distance(press.current, event) < CLICK_TOLERANCE_PX
		if (!isClick || isCanvasClick(node)) return
		event.stopPropagation()
		startTyping(node.id, clickedPlace(event, nodeText(node)))
	}

	return (
		<div className="group/text relative h-full">
			{/* biome-ignore lint/a11y: the keyboard reaches the text by the button below */}
			<div
				className="h-full overflow-y-auto"
				onPointerDown={(event) => {
					press.current = event
				}}
				onClick={openByClick}
				onAuxClick={(event) => event.preventDefault()}
				onDragStart={(event) => event.preventDefault()}
			>
				<LazyMarkdown text={nodeText(node)} className="select-none text-[length:inherit]" />
			</div>
			<KeepEvents className="absolute right-0 bottom-0 opacity-0 focus-within:opacity-100 group-hover/text:opacity-100">
				<button
					type="button"
					onClick={() => openTextMenu(node.id)}
					className="rounded-sm border bg-popover px-1.5 py-0.5 text-muted-foreground text-xs hover:text-foreground"
				>
					{t('textBody.menu.toggle')}
				</button>
			</KeepEvents>
		</div>
	)
}

/**
 * Finds the clicked place in the Markdown text. The formatted text on screen lacks the Markdown characters, so its
 * letters are looked up in the Markdown text one after another.
 */
function clickedPlace({ currentTarget, clientX, clientY }: MouseEvent, text: string): number | undefined {
	// Chromium before 128 lacks `caretPositionFromPoint`.
	const clicked = document.caretPositionFromPoint?.(clientX, clientY)
	if (!clicked || !currentTarget.contains(clicked.offsetNode)) return undefined
	const before = document.createRange()
	before.setStart(currentTarget, 0)
	before.setEnd(clicked.offsetNode, clicked.offset)
	return [...before.toString().replaceAll('\n', '')].reduce((place, letter) => {
		const next = text.indexOf(letter, place)
		return next < 0 ? place : next + letter.length
	}, 0)
}

/**
 * Whether a click on the node belongs to the canvas, because of the pan tool, a reference that is being picked, or a
 * locked layer.
 */
const isCanvasClick = (node: CanvasNode): boolean =>
	useCanvas.getState().toolMode === 'pan' || useView.getState().refTargetId !== undefined || isLocked(node)
