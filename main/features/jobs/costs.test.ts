import { expect, test } from 'vitest'
import { quoteJobCost } from './costs'

const sized = { model: 'agnes-video-2.5', durationSec: 10 }
const refAssetUrls = Array(6).fill('r')

test.each([
	['image_gen', { model: 'gpt-image-1', count: 3 }, 0.033],
	['image_gen', { model: 'gpt-image-1', count: 2.5 }, 'unknown-units'],
	['image_gen', { model: 'agnes-image-2.5-flash' }, 0],
	['image_gen', { model: 'minimax-Hailuo-02' }, 'unknown-units'],
	['image_gen', { model: 'GPT-image-1' }, 0.011],
	['image_gen', { model: '' }, 'missing-model'],
	['video_gen', { model: 'minimax-Hailuo-02' }, 0.25],
	['video_gen', { ...sized, size: '1080P', refAssetUrls, imageAssetUrl: 'f', lastImageAssetUrl: 'l' }, 0.415],
	['video_gen', { ...sized, size: '4K' }, 0.25],
	['video_gen', { ...sized, size: '1080x1920' }, 0.4],
	['video_gen', { model: 'agnes-video-2.5' }, 'unknown-units'],
	['music_gen', { model: 'suno-v3.5', prompt: 'x'.repeat(40) }, 0.03],
	['music_gen', { model: 'suno-v3.5', prompt: '' }, 'unknown-units'],
	['audio_gen', { model: 'tts-1', prompt: 'x'.repeat(1001) }, 0.03],
])('the price of %s with %o', (type, input, expected) => {
	const { priced, ...quote } = quoteJobCost(type, input)
	expect(quote).toMatchObject(priced ? { costUsd: expected, asOf: '2026-10' } : { reason: expected })
})
