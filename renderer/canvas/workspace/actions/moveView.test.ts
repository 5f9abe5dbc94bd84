// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { setNodes, useCamera } from '../../store'
import { fitView } from './moveView'

test('a node far off leaves no empty window: the view goes to where the most is', () => {
	vi.stubGlobal('matchMedia', () => ({ matches: true }))
	const node = (id: string, x: number) => ({
		id,
		type: 'image',
		label: id,
		x,
		y: 0,
		width: 300,
		height: 200,
		layerId: '',
	})
	const seen = () => {
		const { x, zoom } = useCamera.getState()
		return [0, 400, 90_000].filter((left) => left * zoom + x >= 0 && (left + 300) * zoom + x <= innerWidth)
	}
	setNodes([node('far', 90_000), node('a', 0), node('b', 400)])
	expect(fitView()).toBe(false)
	expect(seen()).toEqual([0, 400])
	setNodes([node('a', 0), node('b', 400)])
	expect(fitView()).toBe(true)
	expect(seen()).toEqual([0, 400])
})
