/*
 * Checks the conversion between board and minimap with one small node, and that an empty board has
 * no scale.
 */
import { expect, test } from 'vitest'
import { blockOf, centreOn, minimapScale } from './minimapGeometry'

test('one node lies in an extent of at least 1,000 units, and a click centres the view on it', () => {
	const node = { x: 0, y: 0, width: 200, height: 100 }
	const scale = minimapScale([node])!
	// Both sides are raised to 1,000, and the height decides, as 120 / 1,000 is less than 180 /
	// 1,000.
	expect(scale.scale).toBe(0.12)
	expect(blockOf(node, scale)).toEqual({ x: 36, y: 36, width: 24, height: 12 })
	expect(blockOf({ ...node, width: 10, height: 5 }, scale)).toMatchObject({ width: 4, height: 3 })

	const view = centreOn({ x: 90, y: 60 }, { x: 0, y: 0, zoom: 2 }, { width: 1000, height: 600 }, scale)
	expect(view).toEqual({ x: 500 - 450 * 2, y: 300 - 200 * 2, zoom: 2 })
	expect(minimapScale([])).toBeUndefined()
})
