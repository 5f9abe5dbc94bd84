import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { cn } from '#shared'
import { useSight } from './useSight'

interface GridInSightProps<Item> {
	/** The accessible name. */
	label: string
	items: readonly Item[]
	keyOf(item: Item): string
	/** As many columns as fit, of equal width. */
	minColumnWidth: number
	maxColumns?: number
	/** The height of every row in pixels, for a given width of the columns. */
	rowHeight(columnWidth: number): number
	gap?: number
	children(item: Item, index: number): ReactNode
	/** Follows the last row, such as what loads more. */
	after?: ReactNode
	/** The index of the highlighted item, to which the grid scrolls. If it is set, the grid is a list to pick from. */
	marked?: number
	/** The list's id. The highlighted item has `${id}-marked`, so that a field that keeps the focus can refer to it. */
	id?: string
	className?: string
}

/** A scrolling grid, or with one column a list. Only the rows in sight and a few more are drawn. */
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
	const { width, from, to } = useSight(scroller, content)

	const fitting = Math.floor((width + gap) / (minColumnWidth + gap))
	const columns = Math.max(1, Math.min(maxColumns, fitting))
	const height = Math.round(rowHeight((width - gap * (columns - 1)) / columns))
	const step = height + gap
	const rows = Math.ceil(items.length / columns)
	const firstRow = Math.max(0, Math.floor(from / step))
	const endRow = Math.min(rows, Math.ceil(to / step))
	const first = firstRow * columns
	const markedTop = marked === undefined ? undefined : Math.floor(marked / columns) * step

	useLayoutEffect(() => {
		if (markedTop !== undefined) scrollIntoSight(scroller.current!, markedTop, height)
	}, [markedTop, height])

	return (
		<div ref={scroller} className={cn('overflow-y-auto', props.className)}>
			<div ref={content} className="relative" style={{ height: Math.max(0, rows * step - gap) }}>
				{width > 0 && (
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

/** Scrolls no further than needed. A long way is jumped, because a smooth scroll would pass hundreds of rows. */
function scrollIntoSight(scroller: HTMLElement, rowTop: number, rowHeight: number): void {
	const { scrollTop, clientHeight } = scroller
	const top = Math.min(rowTop, Math.max(scrollTop, rowTop + rowHeight - clientHeight))
	if (top === scrollTop) return
	const isNear = Math.abs(top - scrollTop) < clientHeight
	scroller.scrollTo({ top, behavior: isNear && !prefersReducedMotion() ? 'smooth' : 'instant' })
}

const prefersReducedMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches
