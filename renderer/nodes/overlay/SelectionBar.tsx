/*
 * Offers one button that makes everything still unmade among the selected nodes, with a shared
 * price and shared output settings. The selection and board give the unmade nodes, these give the
 * orders, and the orders give the sum. Settings are offered if the nodes are of one kind, and a
 * change is written to each of them.
 */
import { Sparkles } from 'lucide-react'
import { useState } from 'react'
import type { CanvasNode } from '#shared'
import type { OutputPresets } from '#vendors'
import { useCanvas, useView } from '../../canvas/store'
import { asOneStep } from '../../canvas/workspace/steps'
import { inCents } from '../../core/inCents'
import { useLocale } from '../../core/locale'
import { Button } from '../../ui'
import { outputOfOrder } from '../jobs/enqueueOrder'
import type { Order } from '../kinds/nodeKind'
import { kindOfNode } from '../kinds/nodeKinds'
import { useRunners } from '../models'
import { OutputChoices } from './OutputChoices'
import { changePresets } from './outputPresets'
import { usePrompts } from './promptState'
import { makeAll, ordersOf, unmadeNodes } from './unmadeNodes'
import { useCostOfAll } from './useCostEstimate'
import { useOutputWords } from './useOutputWords'

/** Orders at once what several selected nodes are to make. */
export function SelectionBar() {
	const isMany = useCanvas(({ selectedNodeIds, toolMode }) => selectedNodeIds.length > 1 && toolMode !== 'pan')
	// While the marquee is being drawn the selection keeps changing, so the bar waits until it's
	// finished.
	const isSelecting = useView((view) => view.marquee !== undefined)
	return isMany && !isSelecting ? <OrderAll /> : null
}

function OrderAll() {
	const { t } = useLocale()
	const selectedIds = useCanvas((canvas) => canvas.selectedNodeIds)
	const nodes = useCanvas((canvas) => canvas.nodes)
	const edges = useCanvas((canvas) => canvas.edges)
	const [isSending, setSending] = useState(false)
	// What is written and not sent counts too, and prices depend on who makes it.
	usePrompts()
	useRunners()
	const selected = new Set(selectedIds)
	const unmade = unmadeNodes(nodes.filter(({ id }) => selected.has(id)))
	const orders = ordersOf(unmade, { nodes, edges })
	// Orders without `priced` drop out here: of three orders with one lacking it, two are summed.
	const cost = useCostOfAll(orders.flatMap(({ priced }) => priced ?? []))
	// Comes after the hooks, because React needs the same hooks in the same order on each render.
	// It also ensures that there is a first node for `LookOfAll`.
	if (unmade.length === 0) return null

	const order = async () => {
		setSending(true)
		await makeAll(unmade)
		setSending(false)
	}
	return (
		<div className="surface-floating -translate-x-1/2 fixed bottom-above-toolbar left-1/2 z-10 flex animate-appear items-center gap-2 rounded-[14px] p-1.5">
			{!isSending && <LookOfAll nodes={unmade} order={orders[0]!} />}
			{cost && (
				<span className="pl-1.5 text-muted-foreground text-xs tabular-nums">
					{`≈ $${inCents(cost.usd)}${cost.isComplete ? '' : '+'}`}
				</span>
			)}
			<Button look="primary" busy={isSending} onClick={() => void order()}>
				{!isSending && <Sparkles />}
				{isSending ? t('canvas.generating') : t('canvas.generateSelected', { count: unmade.length })}
			</Button>
		</div>
	)
}

/** What all of one kind are to look like, as the first of them says. */
function LookOfAll({ nodes, order }: { nodes: readonly CanvasNode[]; order: Order }) {
	const { inShort } = useOutputWords()
	const [first] = nodes
	const kind = kindOfNode(first!)
	// Kinds are compared by identity, so one node of another kind is enough to hide the settings.
	if (kind.presets.length === 0 || nodes.some((node) => kindOfNode(node) !== kind)) return null
	const { choices, presets } = outputOfOrder(first!, useCanvas.getState(), order)
	const change = (changed: Partial<OutputPresets>) =>
		asOneStep(() => {
			// The label is built from the first node's presets with the change laid over them, yet
			// each node receives just the changed keys. `asOneStep` encloses the whole loop, so
			// the nodes change together as one step.
			for (const { id } of nodes) changePresets(id, changed, inShort({ ...presets, ...changed }))
		})
	return <OutputChoices choices={choices} presets={presets} onChange={change} />
}
