/*
 * Builds the order for a film and interprets the interaction that comes back. `filmOrder` shapes
 * the request, while the other functions work on a partial interaction, so missing fields have to
 * be expected. They look for the film only in the model's output, and from this derive the status,
 * the reason for a failure and the cost.
 */
import { reason, reasonText, sentenceOf, withDetail } from '#shared'
import type { PollResult, VideoRequest } from '../contract'
import { type ErrorAnswer, listOf, referenceMime, refusalIn, stringOf, toBase64 } from '../http'

export interface Interaction extends ErrorAnswer {
	id: string
	status: string
	steps: { type?: string; content?: InteractionContent[] }[]
	usage: { output_tokens_by_modality?: { modality?: string; tokens?: number }[] } | null
}

interface InteractionContent {
	type?: string
	text?: string
	mime_type?: string
	data?: string
	uri?: string
}

const api = 'Gemini'
/**
 * Applies to output tokens of the modality "video"; `filmCost` leaves other tokens out.
 */
const USD_PER_FILM_TOKEN = 12 / 1_000_000

export function filmOrder(model: string, request: VideoRequest): object {
	const { prompt, firstFrameImage, lastFrameImage, referenceImages = [] } = request
	const frames = [firstFrameImage, lastFrameImage].filter((frame) => frame !== undefined)
	// The frames must come before the references, because the sentence below calls them the first
	// and second image.
	const pictures = [...frames, ...referenceImages].map((bytes) => ({
		type: 'image',
		mime_type: referenceMime(bytes),
		data: toBase64(bytes),
	}))
	// Without this sentence the model takes the second picture for a mere reference.
	const way = frames.length === 2 ? 'Start with the first image and end with the second.' : ''
	const text = [prompt, way].filter(Boolean).join('\n')
	// One frame is enough for "image_to_video", even if references come along. They are then still
	// sent as pictures.
	const task = frames.length > 0 ? 'image_to_video' : pictures.length > 0 ? 'reference_to_video' : 'text_to_video'
	return {
		model,
		background: true,
		input: pictures.length > 0 ? [...pictures, ...(text ? [{ type: 'text', text }] : [])] : text,
		response_format: {
			type: 'video',
			aspect_ratio: request.ratio,
			resolution: request.resolution?.toLowerCase(),
			duration: request.durationSec && `${request.durationSec}s`,
			delivery: 'uri',
		},
		generation_config: { video_config: { task } },
	}
}

/**
 * Steps of other types are skipped, so their words or pictures count neither as the film nor as
 * the model's reply.
 */
const contentOf = ({ steps }: Partial<Interaction>): InteractionContent[] =>
	listOf(steps).flatMap(({ type, content }) => (type === 'model_output' ? listOf(content) : []))

/** The part of the answer with the film, which contains either its data or the address of its file. */
export const filmPart = (interaction: Partial<Interaction>): InteractionContent | undefined =>
	contentOf(interaction).find(({ type, data, uri }) => type === 'video' && (data || uri))

/**
 * A missing status counts as a passing fault, so the film isn't given up. "completed" alone is no
 * success: without a film part it fails like any unknown status, with the vendor's own reason
 * first.
 */
export function filmStatus(interaction: Partial<Interaction>): PollResult {
	const { status } = interaction
	if (!status) return { status: 'transient_error', message: reasonText('unknownStatus', { api }) }
	if (status === 'in_progress' || status === 'queued') return { status: 'running' }
	if (status === 'completed' && filmPart(interaction)) return { status: 'succeeded' }
	return { status: 'failed', message: refusalIn(interaction) || whyNoFilm(interaction) }
}

/**
 * The model's words explain most, so they come before the bare status. The last message is left
 * for an interaction that completed without words or film.
 */
function whyNoFilm(interaction: Partial<Interaction>): string {
	const said = contentOf(interaction).map(({ text }) => stringOf(text))
	if (said.some(Boolean)) return sentenceOf(withDetail(reason('onlyWordsForFilm'), said.join('')))
	if (interaction.status !== 'completed') return reasonText('stateOf', { api, state: stringOf(interaction.status) })
	return reasonText('resultLacks', { api: `${api} result`, member: 'video' })
}

/**
 * 50,000 film tokens cost 50,000 * 12 / 1,000,000 = 0.6 dollars. Without an entry for video the
 * cost is undefined, not zero.
 */
export function filmCost({ usage }: Partial<Interaction>): number | undefined {
	const film = listOf(usage?.output_tokens_by_modality).find(({ modality }) => modality === 'video')
	return film?.tokens && film.tokens * USD_PER_FILM_TOKEN
}
