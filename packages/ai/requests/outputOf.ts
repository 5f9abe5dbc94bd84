import { type AiTask, type ModelCapability, type NodeData, nearestShape, textOf } from '#shared'
import { type Choices, choicesOf, fitToChoices, type OutputPresets, offerTaking } from '../offers'
import type { Given, Offer } from '../vendorRecord'
import { findRunner, type Wish } from './wish'

const DEFAULT_ASPECT_RATIO = '9:16'

/** The resolutions that are used if none was chosen. */
const USUAL_RESOLUTIONS: Partial<Record<ModelCapability, string>> = { Image: '1K', Video: '720P' }

/** The output settings that a node stores, with defaults for those that are missing. */
export const presetsOf = (data: NodeData = {}, capability: ModelCapability): OutputPresets => ({
	aspectRatio: textOf(data.aspectRatio) ?? DEFAULT_ASPECT_RATIO,
	resolution: textOf(data.resolution) ?? USUAL_RESOLUTIONS[capability] ?? '1080P',
	imageCount: Number(data.imageCount ?? 1),
	durationSec: Number(data.durationSec ?? data.duration ?? 5),
	audio: data.audio === true,
})

export interface Output {
	/** The values that users can choose. */
	choices: Choices
	/** The settings for the output, which `fitToChoices` has adapted to the model. */
	presets: Partial<OutputPresets>
}

/** The settings for the node's next output. They depend on its model and on what else the order contains. */
export function outputOf({ node, material, runners }: Wish, task: AiTask, given: Given): Output {
	const isPicture = task.endsWith('-to-image')
	const capability = isPicture ? 'Image' : 'Video'
	const offer = offerTaking(findRunner(node, task, runners), capability, given)
	const isShaped = given !== 'words' && (isPicture || hasPictures(material))
	const choices = isShaped && isPicture ? withRatioOfPictures(offer) : choicesOf(offer, given)
	const ratio = chosenRatioOf(node.data, choices) ?? (isShaped ? ratioOfPictures(material.shape, choices) : undefined)
	const wanted = { ...presetsOf(node.data, capability), ...(ratio !== undefined && { aspectRatio: ratio }) }
	return { choices, presets: fitToChoices<Partial<OutputPresets>>(wanted, choices) }
}

/** Whether the output can take its ratio from other media, which isn't possible with sounds alone. */
const hasPictures = ({ own, images, videos }: Wish['material']): boolean =>
	own.length + images.length + videos.length > 0

/** The choice for a picture that keeps the ratio of its references. */
const FREE = ''
const ADAPTIVE = 'adaptive'

/** Adds the choice `FREE`, unless the model always needs a ratio. */
function withRatioOfPictures(offer: Offer): Choices {
	const choices = choicesOf(offer, 'references')
	const isFree = offer.framedRatios.length === 0 && offer.ratios.length > 0
	return isFree ? { ...choices, aspectRatio: [FREE, ...choices.aspectRatio] } : choices
}

function chosenRatioOf(data: NodeData = {}, { aspectRatio }: Choices): string | undefined {
	const chosen = textOf(data.chosenRatio)
	if (chosen === ADAPTIVE) return aspectRatio.includes(ADAPTIVE) ? ADAPTIVE : undefined
	return chosen && textOf(data.aspectRatio)
}

/** The ratio for an output with references if none was chosen. The node's default ratio might crop the references. */
function ratioOfPictures(shape: Wish['material']['shape'], { aspectRatio: ratios }: Choices): string | undefined {
	const free = [FREE, ADAPTIVE].find((ratio) => ratios.includes(ratio))
	return free ?? (shape && ratios.length > 0 ? nearestShape(shape, ratios) : undefined)
}
