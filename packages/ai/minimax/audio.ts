import { type Api, reason, withDetail } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, MediaResult, MusicRequest, SpeechRequest } from '../contract'
import { bearerKey, type ErrorAnswer, httpError, jsonPost, readJson, send, textOf, versionedBase } from '../http'
import { wrapTaskAsAsync } from '../inProcessTasks'
import { recordOf } from '../vendors'

interface AudioAnswer extends ErrorAnswer {
	data: { audio?: string } | null
}

/** The vendor answers once the sound is there, and sends it along. */
const audioAdapter =
	<Request>(path: string, api: Api, toBody: (request: Request) => object): AdapterFactory<AsyncMediaAdapter<Request>> =>
	(context, model) => {
		const url = versionedBase(context.baseURL || recordOf('minimax').host!) + path
		return wrapTaskAsAsync(async (request: Request) => {
			const body = { model, ...toBody(request), output_format: 'hex' }
			return readMinimaxAudio(await send(url, jsonPost(context, bearerKey(context), body)), api)
		})
	}

export const createMinimaxSpeechAdapter = audioAdapter<SpeechRequest>(
	'/t2a_v2',
	'MiniMax speech synthesis',
	({ prompt, voice, speed = 1 }) => ({
		text: prompt,
		stream: false,
		voice_setting: { voice_id: voice || 'male-qn-qingse', speed, vol: 1, pitch: 0 },
		audio_setting: { sample_rate: 32_000, bitrate: 128_000, format: 'mp3', channel: 1 },
	}),
)

export const createMinimaxMusicAdapter = audioAdapter<MusicRequest>(
	'/music_generation',
	'MiniMax music generation',
	({ prompt }) => ({
		prompt,
		is_instrumental: true,
		audio_setting: { sample_rate: 44_100, bitrate: 256_000, format: 'mp3' },
	}),
)

async function readMinimaxAudio(response: Response, api: Api): Promise<MediaResult> {
	if (!response.ok) throw await httpError(api, response)
	const { data, base_resp } = await readJson<AudioAnswer>(response)
	const { status_code: code = 0, status_msg } = base_resp ?? {}
	if (code !== 0) {
		throw new Error(withDetail(reason('failedWith', { api, code }), textOf(status_msg) || reason('noReason')))
	}
	const audio = textOf(data?.audio).trim()
	if (!audio) throw new Error(reason('noData', { api, data: 'audio data' }))
	const bytes = new Uint8Array(Buffer.from(audio, 'hex'))
	// Reading ends at the first character that is no hexadecimal digit: half a song is none.
	if (bytes.length * 2 !== audio.length) throw new Error(reason('brokenAudio', { api: 'MiniMax' }))
	return { bytes, mimeType: 'audio/mpeg' }
}
