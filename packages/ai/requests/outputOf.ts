import { type AiTask, type ModelCapability, type NodeData, nearestShape, textOf } from '#shared'
import { type Choices, choicesOf, fitToChoices, type OutputPresets, offerTaking } from '../offers'
import type { Given, Offer } from '../vendorRecord'
import { findRunner, type Wish } from './wish'

const DEFAULT_ASPECT_RATIO = '9:16'

/** What is made where nobody has chosen a resolution. */
const USUAL_RESOLUTIONS: Partial<Record<ModelCapability, string>> = { Image: '1K', Video: '720P' }

/** As they are stored. */
export const presetsOf = (data: NodeData = {}, capability: ModelCapability): OutputPresets => ({
	aspectRatio: textOf(data.aspectRatio) ?? DEFAULT_ASPECT_RATIO,
	resolution: textOf(data.resolution) ?? USUAL_RESOLUTIONS[capability] ?? '1080P',
	imageCount: Number(data.imageCount ?? 1),
	durationSec: Number(data.durationSec ?? data.duration ?? 5),
	audio: data.audio === true,
})

export interface Output {
	/** All that can be asked for. */
	choices: Choices
	/** What is asked for: of what is stored, the nearest that there is. */
	presets: Partial<OutputPresets>
}

/** What the node's next picture or film looks like, by the model that will make it of what is given. */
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

/** Sounds alone say nothing of a film's shape. */
const hasPictures = ({ own, images, videos }: Wish['material']): boolean =>
	own.length + images.length + videos.length > 0

/** Chosen in place of a ratio: the picture takes the shape of those that it is made after. */
const FREE = ''
const ADAPTIVE = 'adaptive'

/** Some models make pictures after others in ratios of their own only. */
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

/** Every node holds a ratio from the start. What nobody has chosen must not crop what the node has got since. */
function ratioOfPictures(shape: Wish['material']['shape'], { aspectRatio: ratios }: Choices): string | undefined {
	const free = [FREE, ADAPTIVE].find((ratio) => ratios.includes(ratio))
	return free ?? (shape && ratios.length > 0 ? nearestShape(shape, ratios) : undefined)
}
