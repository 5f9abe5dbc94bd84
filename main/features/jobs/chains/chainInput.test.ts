import { expect, test } from 'vitest'
import type { ChainSlot } from '#shared'
import type { JobInput } from '../jobInput'
import { fillSlots } from './chainInput'

type Fill = ChainSlot['fill']

test.each<[string, JobInput, Fill[], JobInput]>([
	[
		'both frames',
		{ flf: true },
		['imageAssetUrl', 'lastImageAssetUrl'],
		{ imageAssetUrl: '0', lastImageAssetUrl: '1', mode: 'flf' },
	],
	['a frame that is there already', { imageAssetUrl: 'x' }, ['imageAssetUrl'], { refAssetUrls: ['0'], mode: 'i2v' }],
	[
		'a film to go by',
		{},
		['refVideoAssetUrl', 'refAssetUrl'],
		{ refVideoAssetUrls: ['0'], refAssetUrls: ['1'], mode: 'mref' },
	],
	['what it was ordered with', { imageAssetUrl: 'x', mode: 'mref' }, [], {}],
	['more references', { refAssetUrls: ['x'], mode: 't2v' }, ['refAssetUrl'], { refAssetUrls: ['x', '0'], mode: 't2v' }],
])('a film is asked for with %s', (_what, input, fills, expected) => {
	const slots = fills.map((fill, index) => ({ fill, url: String(index) }))
	expect(fillSlots('video_gen', input, slots)).toEqual({ ...input, ...expected })
})
