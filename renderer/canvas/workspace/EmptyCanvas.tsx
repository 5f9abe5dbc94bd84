/*
 * Offers the first nodes as cards while the board has none. A click hands the kind to
 * `addNodeAtCentre`; the new node then ends `isEmpty`, and the cards go away by themselves.
 */
import { MousePointerClick } from 'lucide-react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { Button, EmptyState } from '../../ui'
import { NODE_ENTRIES } from '../quick-add/QuickAddMenu'
import { getNodeDef } from '../registry/nodeRegistry'
import { PALETTE_NODE_TYPES, type PaletteKind } from '../schemas/paletteNodeTypes'
import { useCanvas, useView } from '../store'
import { addNodeAtCentre } from './actions/addNodes'
import { useWorkspace } from './useWorkspace'

/** The kinds of nodes that are offered on an empty canvas. */
const FIRST_KINDS: PaletteKind[] = ['text', 'image', 'video', 'audio', 'script']

/** Buttons that add a first node to an empty canvas. Clicks beside them go to the canvas. */
export function EmptyCanvas() {
	const { t } = useLocale()
	const isEmpty = useCanvas((canvas) => canvas.nodes.length === 0)
	// Compared here and not in the component, so that a change within an open quick-add menu
	// causes no new render.
	const isAdding = useView((view) => view.quickAdd !== undefined)
	const isAgentOpen = useWorkspace((workspace) => workspace.isAgentOpen)
	// Has to stay below the hooks, because React needs them to run in the same order in each
	// render.
	if (!isEmpty || isAdding) return null
	// The cards follow the order of `NODE_ENTRIES`, not that of `FIRST_KINDS`.
	const cards = NODE_ENTRIES.filter(([kind]) => FIRST_KINDS.includes(kind)).map(([kind, label, Icon]) => (
		<Button
			key={kind}
			onClick={() => addNodeAtCentre(kind)}
			className="surface-floating hover:-translate-y-0.5 pointer-events-auto h-26 w-25 flex-col gap-3 rounded-lg font-medium transition hover:border-focus"
		>
			<Icon className="size-6!" style={{ color: getNodeDef(PALETTE_NODE_TYPES[kind])?.color }} />
			{t(label)}
		</Button>
	))
	return (
		<div
			className={cn(
				'pointer-events-none fixed inset-0 bottom-above-toolbar grid animate-fade-in place-items-center',
				isAgentOpen && 'right-[392px]',
			)}
		>
			<EmptyState icon={<MousePointerClick />} title={t('canvas.empty')} action={cards} />
		</div>
	)
}
