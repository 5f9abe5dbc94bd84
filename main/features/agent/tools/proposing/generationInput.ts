import { definedOnly, type NodeData, nodeModelRef, speechSpeed, speechVoice, videoSize } from '#shared'
import { type JobInput, textOf, textsOf } from '../../../jobs/jobInput'

/** What can be generated as a job, and its type. */
export const JOB_TYPE_BY_MODALITY = {
	image: 'image_gen',
	video: 'video_gen',
	audio: 'audio_gen',
	music: 'music_gen',
} as const
export type Modality = keyof typeof JOB_TYPE_BY_MODALITY

export const isModality = (value: unknown): value is Modality =>
	typeof value === 'string' && Object.hasOwn(JOB_TYPE_BY_MODALITY, value)

/** What an agent asks for, each under the name that it has in the node's data. */
const SETTINGS = {
	ratio: 'aspectRatio',
	count: 'imageCount',
	resolution: 'resolution',
	durationSec: 'durationSec',
	audio: 'audio',
	flf: 'flf',
} as const
const NUMBERS = new Set(['count', 'durationSec'])

/** The request of a job: what the agent asks for, and for the rest the node's own settings. */
export function buildGenerationInput(asked: JobInput, data: NodeData, modality: Modality): JobInput {
	const chosen = nodeModelRef({ data })
	const input: JobInput = {
		prompt: String(asked.prompt ?? ''),
		providerId: textOf(asked.providerId) ?? chosen.providerId,
		model: textOf(asked.model) ?? chosen.modelId,
		refVideoAssetUrls: someOf(textsOf(asked.refVideoAssetUrls)),
		refAudioAssetUrls: someOf(textsOf(asked.refAudioAssetUrls)),
		lastImageAssetUrl: textOf(asked.lastImageAssetUrl) ?? textOf(data.lastAssetUrl) ?? textOf(data.lastImageAssetUrl),
		refAssetUrls: someOf(textsOf(Array.isArray(asked.refAssetUrls) ? asked.refAssetUrls : data.refFileIds)),
	}
	for (const [name, key] of Object.entries(SETTINGS)) {
		const value = [asked[name], data[key]].find((value) => value !== undefined && value !== null && value !== '')
		input[name] = NUMBERS.has(name) && value !== undefined ? Number(value) || undefined : value
	}
	return definedOnly({ ...input, ...BY_MODALITY[modality]?.(input, asked, data) })
}

/** What vendors are told of each kind of media besides. */
const BY_MODALITY: Partial<Record<Modality, (input: JobInput, asked: JobInput, data: NodeData) => JobInput>> = {
	image: (_input, asked, data) => ({ chosenRatio: textOf(asked.ratio) ?? textOf(data.chosenRatio) }),
	video: (input, asked, data) => {
		const [ratio, resolution] = [textOf(input.ratio), textOf(input.resolution)]
		const imageAssetUrl = textOf(asked.imageAssetUrl) ?? textOf(data.imageUrl) ?? textOf(data.imageAssetUrl)
		const size = ratio || resolution ? videoSize(ratio ?? '', resolution) : undefined
		return { size, imageAssetUrl, mode: videoMode({ ...input, imageAssetUrl }) }
	},
	audio: (_input, _asked, data) => ({ voice: speechVoice(data.voice).id, speed: speechSpeed(data.speed) }),
}

function videoMode({ imageAssetUrl, lastImageAssetUrl, flf, ...input }: JobInput): string {
	if (input.refVideoAssetUrls || input.refAudioAssetUrls) return 'mref'
	if (flf === true && imageAssetUrl && lastImageAssetUrl) return 'flf'
	return imageAssetUrl || input.refAssetUrls ? 'i2v' : 't2v'
}

const someOf = (texts: string[]): string[] | undefined => (texts.length > 0 ? texts : undefined)
