import type { AiTask, CanvasNode } from '#shared'
import { type Choices, choicesOf, fitToChoices, type Given, type OutputPresets, offerTaking } from '#vendors'
import { kindOfNode } from '../kinds/nodeKinds'
import { runnerOf } from '../models'
import { textOf } from '../nodeFields'
import { presetsOf } from '../overlay/outputPresets'

export interface Output {
	/** All that can be asked for. */
	choices: Choices
	/** What is asked for: of what is stored, the nearest that there is. */
	presets: Partial<OutputPresets>
}

/** What the node's next generation looks like, by the model that will make it of what is given. */
export function outputOf(node: CanvasNode, task: AiTask, given: Given): Output {
	const { capability } = kindOfNode(node)
	const offered = choicesOf(offerTaking(runnerOf(node, task), capability, given), given)
	const choices = capability === 'Image' && given === 'references' ? withRatioOfPictures(offered) : offered
	const wanted = { ...presetsOf(node), ...freeRatio(node, choices, given) }
	return { choices, presets: fitToChoices<Partial<OutputPresets>>(wanted, choices) }
}

/** Chosen in place of a ratio: the picture takes the shape of those that it is made after. */
const RATIO_OF_PICTURES = ''

const withRatioOfPictures = (choices: Choices): Choices =>
	choices.aspectRatio.length > 0 ? { ...choices, aspectRatio: [RATIO_OF_PICTURES, ...choices.aspectRatio] } : choices

/** Every node holds a ratio from the start. Where nobody has chosen it, it must not crop what the node has got since. */
function freeRatio({ data }: CanvasNode, choices: Choices, given: Given): { aspectRatio: string } | undefined {
	const chosen = textOf(data?.chosenRatio)
	const isFramed = given === 'frame' || given === 'frames'
	const aspectRatio = choices.aspectRatio.find(
		(ratio) =>
			(ratio === RATIO_OF_PICTURES && !chosen) || (ratio === 'adaptive' && (chosen ? chosen === ratio : isFramed)),
	)
	return aspectRatio === undefined ? undefined : { aspectRatio }
}
