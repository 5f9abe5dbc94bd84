// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { AssetKind, CanvasEdge } from '#shared'
import { setBoard, useCanvas } from '../../canvas/store'
import { LocaleProvider } from '../../core/locale'
import { CompositeRefList } from './CompositeRefList'

test('pictures change places with pictures alone: before films they stand anyhow', () => {
	vi.stubGlobal(
		'ResizeObserver',
		class {
			observe() {}
			disconnect() {}
		},
	)
	vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(200)
	vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(200)
	const brought: [string, AssetKind][] = [
		['a', 'image'],
		['b', 'image'],
		['c', 'video'],
	]
	const assets = brought.map(([id, kind]) => ({ id: `up:${id}:0`, kind, assetUrl: id, name: id }))
	const edges = brought.map(([id]) => ({ id, sourceId: id, targetId: 'film' }) as CanvasEdge)
	setBoard({ edges })
	render(<CompositeRefList nodeId="film" assets={assets} skippedUrls={new Set()} />, { wrapper: LocaleProvider })
	const [first, last, ...others] = screen.getAllByRole('button')
	expect(others).toEqual([])
	fireEvent.keyDown(last!, { key: 'ArrowRight', altKey: true })
	expect(useCanvas.getState().edges).toBe(edges)
	fireEvent.keyDown(first!, { key: 'ArrowRight', altKey: true })
	expect(useCanvas.getState().edges.map(({ id }) => id)).toEqual(['b', 'a', 'c'])
})
