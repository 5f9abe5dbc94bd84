// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { thumbnailUrl } from './thumbnailUrl'

// 56 px at ratio 3 makes 168, for which the 160 copy is still accepted. 1800 is beyond the 1600
// copy, so the address stays without a width. Widths of 0 and NaN get 320.
test.each([
	{ width: 56, ratio: 3, w: 160 },
	{ width: 100, ratio: 2, w: 320 },
	{ width: 800, ratio: 2, w: 1600 },
	{ width: 900, ratio: 2, w: undefined },
	{ width: 0, ratio: 1, w: 320 },
	{ width: Number.NaN, ratio: 1, w: 320 },
])('a picture shown $width px wide at ratio $ratio loads the copy of $w px', ({ width, ratio, w }) => {
	vi.stubGlobal('devicePixelRatio', ratio)
	const url = 'vellora-asset://asset/a.png'
	expect(thumbnailUrl(url, width)).toBe(w ? `${url}?w=${w}` : url)
	expect(thumbnailUrl(`${url}?v=1`, width)).toBe(w ? `${url}?v=1&w=${w}` : `${url}?v=1`)
	// The record mark is added even when no width is.
	expect(thumbnailUrl(url, width, { isRecord: true })).toBe(w ? `${url}?w=${w}&record=1` : `${url}?record=1`)
	expect(thumbnailUrl('https://example.com/a.png', width)).toBe('https://example.com/a.png')
})
