/*
 * Holds what nodes with several results share: the toggle, the open grid, and the actions that
 * open it, close it or choose the primary result. The first entry of the result list is the
 * primary one. Both actions write the node's size and its `expanded` flag in one change, so the
 * two can't drift apart.
 */
import { Maximize2, Minimize2 } from 'lucide-react'
import type { KeyboardEvent, ReactNode } from 'react'
import {
	type CanvasNode,
	gridOf,
	oneCell,
	RESULT_GAP,
	resultCellRatio,
	resultCellWidth,
	resultGridShape,
	resultGridSize,
} from '#shared'
import { nodeById } from '../../canvas/store'
import { focusNode } from '../../canvas/view/camera'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { useLocale } from '../../core/locale'
import { Tooltip } from '../../ui'
import { makePrimaryResult } from '../generation/results'
import { takeResultShape } from '../generation/takeResultShape'
import { KeepEvents } from './KeepEvents'

/** Opens the grid of a node's results, or closes it to the first; the node grows and shrinks with it. */
export function toggleGrid(nodeId: string): void {
	const node = nodeById(nodeId)
	if (!node) return
	const grid = gridOf(node)
	const expanded = !grid.expanded
	// Measured with the grid's present state, before `expanded` is flipped, since the node's width
	// still belongs to that state. The new size is then built from the same cell, so a picture
	// keeps its width when the grid opens or closes.
	const cellWidth = resultCellWidth(node.width, grid)
	const size = resultGridSize(cellWidth, resultCellRatio(node, grid), { ...grid, expanded })
	changeNode(nodeId, { ...size, data: { ...node.data, expanded } })
	if (expanded) focusNode(nodeId)
}

/** Makes a result the one that the node shows and gives to connected nodes, and closes the grid. */
export function pickPrimary(nodeId: string, index: number, urlKey: 'imageUrl' | 'videoUrl'): void {
	const node = nodeById(nodeId)
	if (!node) return
	const data = { ...node.data, expanded: false }
	const lists = makePrimaryResult(data, index)
	// Index 0 is primary already, so no lists are written and the node just shrinks. For index 2,
	// the reordered lists are stored and their new first URL also goes into `urlKey`.
	const chosen = index > 0 && lists.assetUrls[0] ? { ...lists, [urlKey]: lists.assetUrls[0] } : {}
	// `oneCell` gets the node as it was, not the new `data`, in which `expanded` is already false.
	changeNode(nodeId, { ...oneCell(node), data: { ...data, ...chosen } })
	void takeResultShape(nodeId)
}

/**
 * Other keys pass through untouched.
 */
const onEscape = (close: () => void) => (event: KeyboardEvent) => {
	if (event.key !== 'Escape') return
	event.preventDefault()
	close()
}

interface ExpandToggleProps {
	count: number
	isOpen: boolean
	onToggle(): void
	/** The noun after `count`, with the space before it if the language needs one. */
	unit: string
}

/**
 * Lies outside the grid's element, so it needs its own Escape handler, and has it only while the
 * grid is open.
 */
export function ExpandToggle({ count, isOpen, onToggle, unit }: ExpandToggleProps) {
	const { t } = useLocale()
	return (
		<KeepEvents className="absolute top-2 left-2 z-1">
			<Tooltip text={t(isOpen ? 'common.collapse' : 'resultGrid.open')}>
				<button
					type="button"
					aria-expanded={isOpen}
					onClick={onToggle}
					onKeyDown={isOpen ? onEscape(onToggle) : undefined}
					className="flex h-7 items-center gap-1.5 rounded-md bg-black/60 px-2 font-medium text-white text-xs hover:bg-black/75 [&>svg]:size-3.5"
				>
					{isOpen ? <Minimize2 /> : <Maximize2 />}
					{count}
					{unit}
				</button>
			</Tooltip>
		</KeepEvents>
	)
}

interface ResultGridProps {
	node: CanvasNode
	urls: string[]
	renderCell(url: string, index: number, cell: { width: number; height: number }): ReactNode
}

/**
 * Escape pressed on a button in a cell bubbles up to the grid, because `KeepEvents` lets that key
 * out of buttons. Rows share the height left after the gaps: with 3 rows, each is a third of the
 * height minus two gaps.
 */
export function ResultGrid({ node, urls, renderCell }: ResultGridProps) {
	const { cols, rows } = resultGridShape(urls.length)
	const grid = { count: urls.length, expanded: true }
	const cellWidth = resultCellWidth(node.width, grid)
	// The ratio is height by width: a cell 200 wide with a ratio of 0.75 is 150 high.
	const cell = { width: cellWidth, height: cellWidth * resultCellRatio(node, grid) }
	return (
		// biome-ignore lint/a11y/noStaticElementInteractions: it only hears Escape
		<div
			onKeyDown={onEscape(() => toggleGrid(node.id))}
			className="grid h-full overflow-y-auto bg-canvas"
			style={{
				gap: RESULT_GAP,
				gridTemplateColumns: `repeat(${cols}, 1fr)`,
				gridAutoRows: `calc((100% - ${(rows - 1) * RESULT_GAP}px) / ${rows})`,
			}}
		>
			{urls.map((url, index) => (
				<div key={url} className="relative min-h-0 min-w-0">
					<div className="absolute inset-0 overflow-hidden rounded-lg">{renderCell(url, index, cell)}</div>
					{index === 0 && (
						<div className="pointer-events-none absolute inset-0 rounded-lg ring-2 ring-primary ring-inset" />
					)}
				</div>
			))}
		</div>
	)
}

/**
 * Ignores the pointer, so a click on the badge reaches the picture's button beneath it.
 */
export const GridBadge = ({ children }: { children: ReactNode }) => (
	<span className="pointer-events-none absolute bottom-2 left-2 rounded-md bg-black/60 px-1.5 py-0.5 font-semibold text-white text-xs">
		{children}
	</span>
)
