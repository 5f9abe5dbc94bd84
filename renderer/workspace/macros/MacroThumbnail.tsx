/*
 * Draws a macro as a small SVG from the relative positions and sizes of its nodes. The view box is
 * fitted to the bounds of the nodes, and edges come before boxes so that the boxes cover the line
 * ends.
 */
import { beginningOf, boundsOf } from '#shared'
import type { MacroTemplate } from '../../canvas/macros/macroTemplate'
import { useLocale } from '../../core/locale'

const MARGIN = 20
const MIN_WIDTH = 100
const MIN_HEIGHT = 60

/** A drawing of what the template puts on the canvas. */
export function MacroThumbnail({ macro: { nodes, edges } }: { macro: MacroTemplate }) {
	const { t } = useLocale()
	// Keyed by `tempId`, because edges name their ends that way.
	const boxes = new Map(nodes.map((node) => [node.tempId, { ...node, x: node.relX, y: node.relY }]))
	const bounds = boundsOf(boxes.values())
	if (!bounds) {
		return <div className="grid h-full place-items-center text-muted-foreground">{t('macroTemplate.empty.node')}</div>
	}
	// Bounds of 1760 by 510 give 1800 by 550. The minimum keeps a tiny template from being blown
	// up.
	const width = Math.max(MIN_WIDTH, bounds.width) + 2 * MARGIN
	const height = Math.max(MIN_HEIGHT, bounds.height) + 2 * MARGIN
	return (
		<svg viewBox={`${bounds.x - MARGIN} ${bounds.y - MARGIN} ${width} ${height}`} aria-hidden className="size-full">
			{edges.map(({ sourceTempId, targetTempId, color, animated }, index) => {
				const [source, target] = [boxes.get(sourceTempId), boxes.get(targetTempId)]
				// An edge with an unknown end is left out.
				if (!source || !target) return null
				const [sx, sy] = [source.x + source.width, source.y + source.height / 2]
				const [tx, ty] = [target.x, target.y + target.height / 2]
				// Bends the curve: from x 640 to 780 the pull is 56, so the control points lie at
				// 696 and 724.
				const pull = 0.4 * Math.abs(tx - sx)
				return (
					<path
						key={index}
						d={`M ${sx} ${sy} C ${sx + pull} ${sy} ${tx - pull} ${ty} ${tx} ${ty}`}
						fill="none"
						stroke={color || '#a855f7'}
						strokeWidth={2}
						strokeDasharray={animated === false ? undefined : '4 3'}
						opacity={0.75}
					/>
				)
			})}
			{[...boxes.values()].map(({ tempId, x, y, width, height, color, name, label = '', description = '' }) => (
				<g key={tempId} transform={`translate(${x} ${y})`}>
					<rect
						width={width}
						height={height}
						rx={8}
						className="fill-card"
						stroke={color || '#3b82f6'}
						strokeWidth={2.5}
					/>
					<text x={12} y={24} className="fill-foreground font-mono font-semibold text-[12px]">
						{beginningOf(name || label, 14)}
					</text>
					<text x={12} y={42} className="fill-muted-foreground text-[9px]">
						{beginningOf(description, 22)}
					</text>
				</g>
			))}
		</svg>
	)
}
