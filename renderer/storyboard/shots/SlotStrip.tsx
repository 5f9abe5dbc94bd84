/*
 * Shows a shot's pictures as a row of toggle buttons, followed by a button that adds another. The
 * parent owns the order and the current slot; the state kept here, `dragged` and `target`, lasts
 * only for one drag. Dragging ends in `drop`, and Alt with an arrow key goes through `moveByKey`.
 * Both report the move with `onMove` first and then pass the new position to `onPick`, so the
 * moved picture stays selected.
 */
import { Plus } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { FrameImage } from '../FrameImage'
import { FRAME_SLOT_COUNT, type FrameSlot } from '../frameSlots'
import { shapeOf, tileStyle, tileWidth } from '../ratio'

/** The width of an upright picture, in pixels. */
const STRIP_WIDTH = 64

interface SlotStripProps {
	slots: readonly FrameSlot[]
	current: number
	ratio: string
	onPick(slot: number): void
	onMove(from: number, to: number): void
	onAdd(): void
}

/**
 * Any other key gives `undefined` here, which `moveByKey` takes as nothing to do.
 */
const STEPS: Partial<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 }

/** All pictures of a shot in their order, which the user changes by dragging, or with Alt and an arrow key. */
export function SlotStrip({ slots, current, ratio, onPick, onMove, onAdd }: SlotStripProps) {
	const { t } = useLocale()
	const [dragged, setDragged] = useState<number>()
	const [target, setTarget] = useState<number>()
	const end = () => {
		setDragged(undefined)
		setTarget(undefined)
	}
	// Dragging picture 0 onto picture 2 calls `onMove(0, 2)` and then `onPick(2)`. A picture
	// dropped on itself moves nothing, but the drag state is still cleared.
	const drop = (slot: number) => {
		if (dragged !== undefined && dragged !== slot) {
			onMove(dragged, slot)
			onPick(slot)
		}
		end()
	}
	const moveByKey = (event: KeyboardEvent, slot: number) => {
		const step = event.altKey && STEPS[event.key]
		if (!step) return
		// Otherwise Alt with the left arrow would make the browser go back a page.
		event.preventDefault()
		const to = slot + step
		// The order doesn't wrap around: -1 and `slots.length` have no slot, so the first and last
		// pictures stay where they are.
		if (!slots[to]) return
		onMove(slot, to)
		onPick(to)
		// The buttons are keyed by `index`, so they keep their places while the pictures change.
		// Focus therefore has to go to the button at `to`, or the next key press would move a
		// different picture.
		const place = event.currentTarget.parentElement?.children[to]
		if (place instanceof HTMLElement) place.focus()
	}
	return (
		<div className="flex gap-2 overflow-x-auto p-1">
			{slots.map(({ index, fileId, label }) => {
				const isEnd = index === 0 || index === slots.length - 1
				return (
					<button
						key={index}
						style={{ width: tileWidth(ratio, STRIP_WIDTH) }}
						type="button"
						aria-pressed={index === current}
						draggable={slots.length > 1}
						aria-keyshortcuts="Alt+ArrowLeft Alt+ArrowRight"
						onClick={() => onPick(index)}
						onKeyDown={(event) => moveByKey(event, index)}
						onDragStart={() => setDragged(index)}
						onDragOver={(event) => {
							// Something dragged in from outside the strip never set `dragged`, so
							// it isn't accepted here.
							if (dragged === undefined) return
							// The browser fires `drop` only on an element whose `dragover` was
							// cancelled.
							event.preventDefault()
							setTarget(index)
						}}
						onDragLeave={() => setTarget((before) => (before === index ? undefined : before))}
						onDrop={() => drop(index)}
						onDragEnd={end}
						className={cn(
							'shrink-0 rounded-md text-center text-xs',
							dragged === index && 'opacity-50',
							target === index && dragged !== index && 'outline-2 outline-primary outline-dashed',
						)}
					>
						<span
							style={{ aspectRatio: shapeOf(ratio) }}
							className={cn(
								'relative grid w-full place-items-center overflow-hidden rounded-md bg-muted text-muted-foreground',
								index === current && 'outline-2 outline-primary',
							)}
						>
							{fileId ? (
								<FrameImage url={fileId} width={tileWidth(ratio, STRIP_WIDTH)} />
							) : (
								t('storyboard.notGenerated')
							)}
						</span>
						<span className={cn('mt-1 block truncate', isEnd && 'text-primary-ink')}>
							{isEnd && '★ '}
							{label}
						</span>
					</button>
				)
			})}
			<button
				type="button"
				disabled={slots.length >= FRAME_SLOT_COUNT}
				aria-label={t('storyboard.addImage')}
				data-tooltip={t('storyboard.addImage')}
				onClick={onAdd}
				style={tileStyle(ratio, STRIP_WIDTH)}
				className="grid shrink-0 place-items-center rounded-md border border-input border-dashed text-muted-foreground not-disabled:hover:bg-accent disabled:opacity-50"
			>
				<Plus aria-hidden />
			</button>
		</div>
	)
}
