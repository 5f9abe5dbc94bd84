import type { OutputPresets } from '#vendors'
import { useCanvas } from '../../canvas/store'
import { outputOfOrder } from '../jobs/enqueueOrder'
import type { ChoicesProps } from '../kinds/nodeKind'
import { OutputChoices } from './OutputChoices'
import { changePresets } from './outputPresets'
import { useOutputWords } from './useOutputWords'

/** The output settings of a node, as far as the model that will be used offers them. Each choice is stored at once. */
export function OutputPresetPopover({ node, order, onDone }: ChoicesProps) {
	const { inShort } = useOutputWords()
	// No subscription is needed, because the component around this one is drawn again when the board changes.
	const { choices, presets } = outputOfOrder(node, useCanvas.getState(), order)
	const change = (changed: Partial<OutputPresets>) =>
		changePresets(node.id, changed, inShort({ ...presets, ...changed }))
	return <OutputChoices choices={choices} presets={presets} onChange={change} onDone={onDone} />
}
