/*
 * Turns MiniMax's speech and music calls into adapters that look like vendor tasks. Both share one
 * path: the order is sent, the JSON answer is read to its end, and the hexadecimal text in it is
 * decoded to MP3 bytes. They differ only in address, name and body.
 */
import { type Api, Failure, reason } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, MusicRequest, SpeechRequest } from '../contract'
import { bearerKey, type ErrorAnswer, jsonPost, readJson, sendOrder, stringOf } from '../http'
import { wrapTaskAsAsync } from '../inProcessTasks'
import { minimaxBase } from './hosts'
import { minimaxRefusal } from './refusal'

interface AudioAnswer extends ErrorAnswer {
	/**
	 * `data` may be null, so it is read with `?.` and ends up in the same refusal as missing
	 * audio.
	 */
	data: { audio?: string } | null
}

/** MiniMax answers once the sound is finished, and the answer contains it. */
const audioAdapter =
	<Request>(path: string, api: Api, toBody: (request: Request) => object): AdapterFactory<AsyncMediaAdapter<Request>> =>
	(context, model) =>
		wrapTaskAsAsync(async (request: Request) => {
			// `output_format` comes last, so no body can replace it. The decoding below depends on
			// it.
			const body = { model, ...toBody(request), output_format: 'hex' }
			const response = await sendOrder(minimaxBase(context) + path, jsonPost(context, bearerKey(context), body))
			const answer = await readJson<AudioAnswer>(response)
			const audio = stringOf(answer.data?.audio).trim()
			if (!audio) throw minimaxRefusal(context, response, answer, { api, data: 'audio data' })
			// Two digits make a byte: `fffb90` gives three bytes and passes the check below, while
			// `fffb9` gives two and fails it.
			const bytes = new Uint8Array(Buffer.from(audio, 'hex'))
			// `Buffer` stops at the first character that is no hexadecimal digit. The rest of the sound would be missing.
			if (bytes.length * 2 !== audio.length) throw new Failure(reason('brokenAudio', { api: 'MiniMax' }))
			return { bytes, mimeType: 'audio/mpeg' }
		})

/**
 * An empty `voice` also gets the default, but `speed` does so only when it is undefined.
 */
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
