/*
 * Plays MiniMax's speech and music, each answered at once with the same sound. The path picks the
 * schema, then the key and the body are checked, and both refusals and successes carry their
 * outcome in base_resp. An app has to read the code there, as the HTTP status doesn't show a
 * failure.
 */
import * as z from 'zod'
import { SOUND } from './sound'
import type { VendorApi } from './startVendor'
import { checkBody } from './textVendor'

/** MiniMax refuses requests with status 200 and a code in the answer. */
const refused = (status_code: number, status_msg: string) => ({ body: { base_resp: { status_code, status_msg } } })

/**
 * Spread into both audio settings. The sample rates stay outside because songs allow fewer of them
 * than speech.
 */
const Format = { bitrate: z.literal([32_000, 64_000, 128_000, 256_000]), format: z.enum(['mp3', 'pcm', 'flac']) }

const Speech = z.strictObject({
	model: z.enum(['speech-2.8-hd', 'speech-02-hd']),
	text: z.string().min(1).max(10_000),
	stream: z.literal(false),
	output_format: z.literal('hex'),
	voice_setting: z.strictObject({
		voice_id: z.enum(['male-qn-qingse', 'female-shaonv', 'presenter_male']),
		speed: z.number().min(0.5).max(2),
		vol: z.number().positive().max(10),
		pitch: z.int().min(-12).max(12),
	}),
	audio_setting: z.strictObject({
		...Format,
		sample_rate: z.literal([8000, 16_000, 22_050, 24_000, 32_000, 44_100]),
		channel: z.literal([1, 2]),
	}),
})

/**
 * Lyrics may be missing only from instrumental songs of the models that start with music-2.6,
 * which includes music-2.6-free. For music-3.0 they are required even if is_instrumental is true.
 */
const Song = z
	.strictObject({
		model: z.enum(['music-2.6', 'music-2.6-free', 'music-3.0']),
		prompt: z.string().min(1).max(2000),
		lyrics: z.string().min(1).optional(),
		is_instrumental: z.boolean().optional(),
		output_format: z.literal('hex'),
		audio_setting: z.strictObject({ ...Format, sample_rate: z.literal([16_000, 24_000, 32_000, 44_100]) }),
	})
	.refine(({ model, lyrics, is_instrumental }) => lyrics || (is_instrumental && model.startsWith('music-2.6')), {
		error: 'lyrics is required',
	})

/**
 * The undefined in the type makes the compiler insist on the check for unknown paths.
 */
const SCHEMAS: Record<string, z.ZodType | undefined> = { '/v1/t2a_v2': Speech, '/v1/music_generation': Song }

/** MiniMax's speech and songs. The answer contains the sound in hexadecimal digits. */
export const minimaxAudio =
	({ apiKey }: { apiKey: string }): VendorApi =>
	({ method, path, headers, body }) => {
		const schema = SCHEMAS[path]
		if (method !== 'POST' || !schema) return undefined
		if (headers.authorization !== `Bearer ${apiKey}`) return refused(1004, 'login fail: invalid api key')
		const { complaint } = checkBody(schema, body)
		if (complaint !== undefined) return refused(2013, `invalid params, ${complaint}`)
		// Two digits stand for each byte, so the bytes 0 and 255 would be sent as “00ff”.
		const data = { audio: Buffer.from(SOUND).toString('hex'), status: 2 }
		return { body: { data, base_resp: { status_code: 0, status_msg: 'success' } } }
	}
