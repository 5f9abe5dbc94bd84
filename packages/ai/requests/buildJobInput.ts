import {
	definedOnly,
	nodeModelRef,
	skillsPayload,
	speechSettings,
	speechSpeed,
	TASK_BY_JOB_TYPE,
	textOf,
	unique,
	videoSize,
	videoTaskForMode,
} from '#shared'
import { type FilmOutput, givenOf } from '../offers'
import { filmReferences } from './filmReferences'
import { outputOf } from './outputOf'
import { findRunner, picturesFor, promptOf, type Wish } from './wish'

/** What each job that a node can ask for is to make, and of what. */
const INPUTS = {
	image_gen: (wish: Wish) => {
		const { node, material, runners } = wish
		const { own, images, libraries, look } = material
		const most = picturesFor(findRunner(node, 'image-to-image', runners), 'Image')
		// Last, as they must push nothing out.
		const pictures = unique([...own, ...images, ...(look?.pictures ?? []), ...libraries.flat()]).slice(0, most)
		const refAssetUrls = pictures.length > 0 ? pictures : undefined
		const { presets } = outputOf(wish, TASK_BY_JOB_TYPE.image_gen({ refAssetUrls }), givenOf({ refAssetUrls }, 'Image'))
		const ratio = textOf(presets.aspectRatio)
		return {
			prompt: promptOf(wish),
			styleLine: look?.line,
			count: presets.imageCount ?? 1,
			refAssetUrls,
			...modelOf(wish),
			ratio,
			chosenRatio: textOf(node.data?.chosenRatio) && ratio,
			resolution: presets.resolution,
		}
	},
	video_gen: (wish: Wish) => {
		const references = filmReferences(wish)
		const { presets } = outputOf(wish, videoTaskForMode(references.mode), givenOf(references, 'Video'))
		const { aspectRatio: ratio, resolution, durationSec, audio } = presets
		return {
			prompt: promptOf(wish),
			styleLine: wish.material.look?.line,
			durationSec,
			// Plugins know no other name for it.
			size: ratio?.includes(':') ? videoSize(ratio, resolution) : undefined,
			ratio,
			resolution,
			...modelOf(wish),
			audio,
			...references,
		} satisfies FilmOutput & Record<string, unknown>
	},
	audio_gen: (wish: Wish) => {
		const { voice, speed, durationSec } = speechSettings(wish.node)
		return {
			prompt: promptOf(wish),
			voice: voice.id,
			speed: speechSpeed(speed),
			durationSec: Number.isFinite(durationSec) ? durationSec : undefined,
			...modelOf(wish),
		}
	},
	/** Nothing but its prompt says what a song is to be: its description would make one too. */
	music_gen: (wish: Wish) => {
		const { data = {} } = wish.node
		return {
			prompt: (wish.prompt ?? textOf(data.prompt) ?? '').trim(),
			durationSec: Number(data.durationSec ?? 30),
			...modelOf(wish),
		}
	},
}

function modelOf({ node }: Wish) {
	const { providerId, modelId: model } = nodeModelRef(node)
	return { providerId, model }
}

type Inputs = typeof INPUTS

/** All that any of them may hold. */
export type JobInputField = { [Type in keyof Inputs]: keyof ReturnType<Inputs[Type]> }[keyof Inputs]

/** What a node asks of the vendors, the same whether a person or an agent has it generated. */
export const buildJobInput = <Type extends keyof Inputs>(type: Type, wish: Wish): ReturnType<Inputs[Type]> => ({
	...definedOnly(INPUTS[type](wish) as ReturnType<Inputs[Type]>),
	...skillsPayload(wish.node),
})
