/*
 * Sends texts through `sendFrame` and expects a single `joinPieces` function to return them in
 * order.
 */
import { expect, test } from 'vitest'
import { joinPieces, sendFrame } from './wire'

test('long texts arrive whole, whatever character stands at a seam, and so do those around them', () => {
	// The extra `x` shifts the surrogate pairs by one, so only one of the two texts has a pair
	// across the first seam.
	const texts = ['{}', `{${'🎬'.repeat(100_000)}`, `{x${'🎬'.repeat(100_000)}`, `{${'字'.repeat(131_071)}`, '{.+}']
	const sent: string[] = []
	for (const text of texts) sendFrame({ send: (piece) => sent.push(piece as string) }, text)
	expect(sent.length).toBeGreaterThan(10)
	expect(sent.some((piece) => /[\ud800-\udbff]$|^.[\udc00-\udfff]/.test(piece))).toBe(false)
	const join = joinPieces()
	expect(sent.map(join).filter((text) => text !== undefined)).toEqual(texts)
})
