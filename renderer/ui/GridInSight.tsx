import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { cn } from '#shared'

interface GridInSightProps<Item> {
	/** The accessible name. */
	label: string
	items: readonly Item[]
	keyOf(item: Item): string
	/** As many columns as fit, of equal width. */
	minColumnWidth: number
	maxColumns?: number
	/** All rows are equally high: in pixels, from the width of a column. */
	rowHeight(columnWidth: number): number
	gap?: number
	children(item: Item, index: number): ReactNode
	/** Follows the last row, such as what loads more. */
	after?: ReactNode
	/** Makes it a list to pick from: this item is the marked one, and kept in sight. */
	marked?: number
	/** Of the list; the marked item's is `${id}-marked`. For the field that the keyboard stays in. */
	id?: string
	className?: string
}

/** Rows are drawn a little before they come into sight, and counted anew only after each such piece of the way. */
const PIECE_PX = 240

/** A scrolling grid, or with one column a list, that holds only the rows in sight: 5,000 items cost what 60 do. */
export function GridInSight<Item>(props: GridInSightProps<Item>) {
	const {
		label,
		items,
		keyOf,
		minColumnWidth,
		maxColumns = Infinity,
		rowHeight,
		gap = 0,
		children,
		after,
		marked,
		id,
	} = props
	const scroller = useRef<HTMLDivElement>(null)
	const content = useRef<HTMLDivElement>(null)
	const [sight, setSight] = useState({ width: 0, top: 0, height: 0 })

	useLayoutEffect(() => {
		const measure = () => {
			const { scrollTop = 0, clientHeight = 0 } = scroller.current ?? {}
			const width = content.current?.clientWidth ?? 0
			// Hidden now; it comes back as it was.
			if (width === 0) return
			const top = Math.floor(scrollTop / PIECE_PX) * PIECE_PX
			setSight((before) =>
				before.width === width && before.top === top && before.height === clientHeight
					? before
					: { width, top, height: clientHeight },
			)
		}
		measure()
		const observer = new ResizeObserver(measure)
		const element = scroller.current!
		observer.observe(element)
		element.addEventListener('scroll', measure, { passive: true })
		return () => {
			observer.disconnect()
			element.removeEventListener('scroll', measure)
		}
	}, [])

	const fitting = Math.floor((sight.width + gap) / (minColumnWidth + gap))
	const columns = Math.max(1, Math.min(maxColumns, fitting))
	const height = Math.round(rowHeight((sight.width - gap * (columns - 1)) / columns))
	const step = height + gap
	const rows = Math.ceil(items.length / columns)
	const firstRow = Math.max(0, Math.floor((sight.top - PIECE_PX) / step))
	const endRow = Math.min(rows, Math.ceil((sight.top + sight.height + 2 * PIECE_PX) / step))
	const first = firstRow * columns
	const markedTop = marked === undefined ? undefined : Math.floor(marked / columns) * step

	useLayoutEffect(() => {
		if (markedTop !== undefined) scrollIntoSight(scroller.current!, markedTop, height)
	}, [markedTop, height])

	return (
		<div ref={scroller} className={cn('overflow-y-auto', props.className)}>
			<div ref={content} className="relative" style={{ height: Math.max(0, rows * step - gap) }}>
				{sight.width > 0 && (
					<ul
						id={id}
						role={marked === undefined ? undefined : 'listbox'}
						aria-label={label}
						className="absolute inset-x-0 grid"
						style={{
							top: firstRow * step,
							gap,
							gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
							gridAutoRows: height,
						}}
					>
						{items.slice(first, endRow * columns).map((item, index) => (
							<li
								key={keyOf(item)}
								{...(marked !== undefined && optionProps(first + index === marked, id))}
								aria-posinset={first + index + 1}
								aria-setsize={items.length}
								className="min-w-0"
							>
								{children(item, first + index)}
							</li>
						))}
					</ul>
				)}
			</div>
			{after}
		</div>
	)
}

const optionProps = (isMarked: boolean, listId?: string) => ({
	role: 'option',
	id: isMarked ? `${listId}-marked` : undefined,
	'aria-selected': isMarked,
})

/** By the nearest edge; smoothly, unless that would fly past hundreds of rows. */
function scrollIntoSight(scroller: HTMLElement, rowTop: number, rowHeight: number): void {
	const { scrollTop, clientHeight } = scroller
	const top = Math.min(rowTop, Math.max(scrollTop, rowTop + rowHeight - clientHeight))
	if (top === scrollTop) return
	const isNear = Math.abs(top - scrollTop) < clientHeight
	scroller.scrollTo({ top, behavior: isNear && !prefersReducedMotion() ? 'smooth' : 'instant' })
}

const prefersReducedMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches
