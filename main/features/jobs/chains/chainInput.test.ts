/*
 * Checks how the results of earlier jobs enter the input of a film, and when a film is made from
 * words because its first frame was refused. `fillSlots` also has to choose the mode that fits the
 * filled fields.
 */
import { expect, test } from 'vitest'
import { type ChainSlot, type JobRecord, reasonText } from '#shared'
import type { JobInput } from '../jobInput'
import { fillSlots, wordsInstead } from './chainInput'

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
	// Each address is the index of its slot, so `0` in an expected input stands for the first
	// result.
	const slots = fills.map((fill, index) => ({ fill, url: String(index) }))
	// The expected fields are laid over the input, so the other fields must come through
	// unchanged.
	expect(fillSlots('video_gen', input, slots)).toEqual({ ...input, ...expected })
})

const refused = reasonText('contentRefused', { provider: 'Doubao' })

// Only a refusal of the contents leads to a film from words, and not if the picture's own input
// had references.
test.each<[string, JobInput, Partial<JobRecord>, JobInput | undefined]>([
	['its contents', {}, { error: `${refused}: Blood` }, { prompt: 'Rain falls', mode: 't2v' }],
	['its contents, with its cast in it', { refAssetUrls: ['mara'] }, { error: refused }, undefined],
	['the account', {}, { error: reasonText('accountEmpty', { provider: 'Doubao' }) }, undefined],
	['people', {}, { error: reasonText('cancelled') }, undefined],
])('a shot whose first frame was refused for %s', (_why, input, picture, film) => {
	const asked = { prompt: 'Rain begins to fall', mode: 'i2v', wordsAlone: 'Rain falls' }
	// `wordsAlone` takes the place of the prompt and is itself gone from the result.
	expect(wordsInstead(asked, { ...picture, input } as JobRecord)).toEqual(film)
	expect(fillSlots('video_gen', asked, [{ fill: 'imageAssetUrl', url: 'frame' }])).not.toHaveProperty('wordsAlone')
})
