// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { setNodes, useCamera } from '../../store'
import { fitView } from './moveView'

const node = (id: string, x: number, width = 300) => {
	return { id, type: 'image', label: id, x, y: 0, width, height: 200, layerId: '' }
}
// jsdom has no `matchMedia`. This stub also matches the query for reduced motion, and the tests
// read the camera right after `fitView`.
beforeEach(() => vi.stubGlobal('matchMedia', () => ({ matches: true })))

test('a node far off leaves no empty window: the view goes to where the most is', () => {
	const seen = () => {
		const { x, zoom } = useCamera.getState()
		return [0, 400, 90_000].filter((left) => left * zoom + x >= 0 && (left + 300) * zoom + x <= innerWidth)
	}
	// The board spans 0 to 90,300, so its middle near 45,150 is empty and the view goes to the
	// pair instead.
	setNodes([node('far', 90_000), node('a', 0), node('b', 400)])
	expect(fitView()).toBe(false)
	expect(seen()).toEqual([0, 400])
	setNodes([node('a', 0), node('b', 400)])
	expect(fitView()).toBe(true)
	expect(seen()).toEqual([0, 400])
})

// Without a margin, 1 / 4.9 is about 0.204 and 1 / 5.1 about 0.196, on either side of `CHIP_ZOOM`.
// The second board keeps its margin: (1024 - 300) / (5.1 * 1024) rounds to 0.14.
test.each([
	['keeps its pictures, and loses the margin', 4.9, 0.2],
	['is seen from farther off', 5.1, 0.14],
])('a board %s, when the window fits into it %d times', (_what, windows, zoom) => {
	setNodes([node('a', 0, windows * innerWidth)])
	fitView()
	expect(useCamera.getState().zoom).toBe(zoom)
})
