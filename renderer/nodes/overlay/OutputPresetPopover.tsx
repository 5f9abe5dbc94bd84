import type { OutputPresets } from '#vendors'
import { useCanvas } from '../../canvas/store'
import { outputOfOrder } from '../jobs/enqueueOrder'
import type { ChoicesProps } from '../kinds/nodeKind'
import { OutputChoices } from './OutputChoices'
import { changePresets } from './outputPresets'
import { useOutputWords } from './useOutputWords'

/** What the node's output is to look like, by the model that will make it. Each choice is stored at once. */
export function OutputPresetPopover({ node, order, onDone }: ChoicesProps) {
	const { inShort } = useOutputWords()
	// Whoever shows this follows the board.
	const { choices, presets } = outputOfOrder(node, useCanvas.getState(), order)
	const change = (changed: Partial<OutputPresets>) =>
		changePresets(node.id, changed, inShort({ ...presets, ...changed }))
	return <OutputChoices choices={choices} presets={presets} onChange={change} onDone={onDone} />
}
