/*
 * Checks `quoteJobCost` against a table of jobs, each with either a price in dollars or the reason
 * why there is none. The `maker` column holds the provider's type and the model's id, separated by
 * a space.
 */
import { expect, test } from 'vitest'
import { registerWebProviders } from '../providers/web-sites/registerWebProviders'
import { quoteJobCost } from './costs'
import type { JobInput } from './jobInput'

const refAssetUrls = Array(6).fill('r')
const film = { durationSec: 10, size: '1080x1920' }
registerWebProviders()

// The price of images grows with `count`: 3 at 0.043 cost 0.129, and a missing `count` means one.
// A `count` of 2.5 isn't rounded but gives a reason.
test.each<[string, string, JobInput, number | string]>([
	['image_gen', 'openai gpt-image-2.6-flare', { count: 3 }, 0.129],
	['image_gen', 'openai GPT-image-2.6-flare', {}, 0.043],
	['image_gen', 'openai gpt-image-2.6-flare', { count: 2.5 }, 'unknown-units'],
	['image_gen', 'gemini gemini-nano-banana-3', { resolution: '4K' }, 0.113],
	['image_gen', 'gemini gemini-nano-banana-3', { resolution: '1080P' }, 0.0336],
	['image_gen', 'doubao doubao-seedream-5-5-261028', { count: 2, refAssetUrls: ['r', 's'] }, 0.072],
	['image_gen', 'agnes agnes-image-2.5-flash', {}, 0],
	['image_gen', 'doubao-web something-new', {}, 0],
	['image_gen', 'relay anything', {}, 'unknown-model'],
	['image_gen', 'openai ', {}, 'missing-model'],
	['video_gen', 'agnes agnes-video-2.5', { ...film, refAssetUrls, imageAssetUrl: 'f', lastImageAssetUrl: 'l' }, 0.415],
	['video_gen', 'agnes agnes-video-2.5', { ...film, resolution: '4K' }, 0.55],
	['video_gen', 'agnes agnes-video-2.5', {}, 0.125],
	['video_gen', 'doubao doubao-seedance-2-0-260128', { resolution: '4K' }, 'unknown-model'],
	// This model only makes films of 6 or 10 seconds.
	['video_gen', 'minimax MiniMax-Hailuo-02', { durationSec: 7 }, 0.5],
])('%s by %s with %o costs %s', (jobType, maker, input, expected) => {
	// The trailing space in `openai ` leaves an empty `modelId`, which leads to `missing-model`.
	const [type, modelId] = maker.split(' ')
	const { priced, ...quote } = quoteJobCost(jobType, input, { type, modelId })
	// `priced` picks the field to compare, so a price where a reason is expected fails too, as
	// does the reverse.
	expect(quote).toMatchObject(priced ? { costUsd: expected, asOf: '2026-12' } : { reason: expected })
})
