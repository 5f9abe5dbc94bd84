import { givenOf, type OutputPresets } from '#vendors'
import { useCanvas } from '../../canvas/store'
import { outputOf } from '../jobs/outputOf'
import type { ChoicesProps } from '../kinds/nodeKind'
import { kindOfNode } from '../kinds/nodeKinds'
import { OutputChoices } from './OutputChoices'
import { changePresets } from './outputPresets'
import { useOutputWords } from './useOutputWords'

/** What the node's output is to look like, by the model that will make it. Each choice is stored at once. */
export function OutputPresetPopover({ node, order, onDone }: ChoicesProps) {
	const { inShort } = useOutputWords()
	const given = givenOf(order.request, kindOfNode(node).capability)
	// Whoever shows this follows the board.
	const { choices, presets } = outputOf(node, useCanvas.getState(), order.task, given)
	const change = (changed: Partial<OutputPresets>) =>
		changePresets(node.id, changed, inShort({ ...presets, ...changed }))
	return <OutputChoices choices={choices} presets={presets} onChange={change} onDone={onDone} />
}
