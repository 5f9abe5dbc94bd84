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

/** Builds the inputs of jobs for pictures, films, speech and music. */
const INPUTS = {
	image_gen: (wish: Wish) => {
		const { node, material, runners } = wish
		const { own, images, libraries, look } = material
		const most = picturesFor(findRunner(node, 'image-to-image', runners), 'Image')
		// A library is a node with many files. `images` has only its first picture. The others come last, so they are the
		// first to be left out.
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
			// For plugins that only know `size`.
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
	/**
	 * Doesn't use `promptOf`, which returns the node's description or label if there is no prompt. These alone must not
	 * make a song.
	 */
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

/** All fields that one of these inputs can have. */
export type JobInputField = { [Type in keyof Inputs]: keyof ReturnType<Inputs[Type]> }[keyof Inputs]

/** Builds the input of a node's job, whether a user or an agent starts the job. */
export const buildJobInput = <Type extends keyof Inputs>(type: Type, wish: Wish): ReturnType<Inputs[Type]> => ({
	...definedOnly(INPUTS[type](wish) as ReturnType<Inputs[Type]>),
	...skillsPayload(wish.node),
})
