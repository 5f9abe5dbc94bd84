/*
 * Checks that the label of an extra field in a video prompt follows the language of the vendor,
 * while the value "lamp" stays as written.
 */
import { expect, test } from 'vitest'
import { blankShot, type ShotRecord } from '#shared'
import { wordsOfShot } from './wordsOfShot'

test.each([
	['openai', /Props: lamp$/],
	['minimax', /道具: lamp$/],
])('%s is told the names of fields in the language that it reads best', (vendorType, words) => {
	const shot = {
		id: 'a',
		desc: 'Rain',
		parsed: blankShot(),
		chars: [],
		props: ['lamp'],
	} as Partial<ShotRecord> as ShotRecord
	expect(wordsOfShot(shot, 'video', { vendorType })).toMatch(words)
})
