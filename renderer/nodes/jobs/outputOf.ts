import { type AiTask, type CanvasNode, nearestShape } from '#shared'
import {
	type Choices,
	choicesOf,
	fitToChoices,
	type Given,
	givenOf,
	type Offer,
	type OutputPresets,
	offerTaking,
} from '#vendors'
import { oneCell } from '../generation/results'
import type { Order } from '../kinds/nodeKind'
import { kindOfNode } from '../kinds/nodeKinds'
import { runnerOf } from '../models'
import { textOf } from '../nodeFields'
import { presetsOf } from '../overlay/outputPresets'
import { type Board, manualRefs, sourceNodes, upstreamAssetOf } from '../references/upstreamAssets'

export interface Output {
	/** All that can be asked for. */
	choices: Choices
	/** What is asked for: of what is stored, the nearest that there is. */
	presets: Partial<OutputPresets>
}

/** What the node's next generation looks like, by the model that will make it of what is given. */
export function outputOf(node: CanvasNode, board: Board, task: AiTask, given: Given): Output {
	const { capability } = kindOfNode(node)
	const offer = offerTaking(runnerOf(node, task), capability, given)
	const isShaped = given === 'frame' || given === 'frames' || (capability === 'Image' && given === 'references')
	const choices = isShaped && capability === 'Image' ? withRatioOfPictures(offer) : choicesOf(offer, given)
	const ratio = chosenRatioOf(node, choices) ?? (isShaped ? ratioOfPictures(node, board, choices) : undefined)
	const wanted = { ...presetsOf(node), ...(ratio !== undefined && { aspectRatio: ratio }) }
	return { choices, presets: fitToChoices<Partial<OutputPresets>>(wanted, choices) }
}

/** The same for what sending the node's prompt now would order. */
export const outputOfOrder = (node: CanvasNode, board: Board, { task, request }: Order): Output =>
	outputOf(node, board, task, givenOf(request, kindOfNode(node).capability))

/** Chosen in place of a ratio: the picture takes the shape of those that it is made after. */
const FREE = ''
const ADAPTIVE = 'adaptive'

/** Some models make pictures after others in ratios of their own only. */
function withRatioOfPictures(offer: Offer): Choices {
	const choices = choicesOf(offer, 'references')
	const isFree = offer.framedRatios.length === 0 && offer.ratios.length > 0
	return isFree ? { ...choices, aspectRatio: [FREE, ...choices.aspectRatio] } : choices
}

function chosenRatioOf({ data }: CanvasNode, { aspectRatio }: Choices): string | undefined {
	const chosen = textOf(data?.chosenRatio)
	if (chosen === ADAPTIVE) return aspectRatio.includes(ADAPTIVE) ? ADAPTIVE : undefined
	return chosen && textOf(data?.aspectRatio)
}

/** Every node holds a ratio from the start. What nobody has chosen must not crop what the node has got since. */
function ratioOfPictures(node: CanvasNode, board: Board, { aspectRatio: ratios }: Choices): string | undefined {
	const free = [FREE, ADAPTIVE].find((ratio) => ratios.includes(ratio))
	if (free !== undefined || ratios.length === 0 || manualRefs(node).length > 0) return free
	// The canvas shows pictures in their own shape.
	const picture = sourceNodes(node.id, board).find((source) => upstreamAssetOf(source)?.kind === 'image')
	return picture && nearestShape(oneCell(picture), ratios)
}
