// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { CanvasEdge } from '#shared'
import { setBoard, useCanvas } from '../../canvas/store'
import { LocaleProvider } from '../../core/locale'
import { CompositeRefList } from './CompositeRefList'

afterEach(cleanup)

test('pictures change places with pictures alone, as before films they stand anyhow, and sentences with sentences', () => {
	// jsdom has no layout and reports 0 for sizes, so the grid is given some room in which to draw
	// its entries.
	vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(200)
	vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(200)
	// The kinds are mixed on purpose: the song stands between the two sentences, so a swap of `d`
	// and `e` has to reach across it.
	const brought = [
		{ id: 'a', kind: 'image' },
		{ id: 'b', kind: 'image' },
		{ id: 'c', kind: 'video' },
		{ id: 'd', kind: 'audio', isSpoken: true },
		{ id: 'song', kind: 'audio' },
		{ id: 'e', kind: 'audio', isSpoken: true },
	] as const
	// Each id names another source, because files that all come from a single source can't be
	// reordered.
	const assets = brought.map(({ id, ...asset }) => ({ ...asset, id: `up:${id}:0`, assetUrl: id, name: id }))
	const edges = brought.map(({ id }) => ({ id, sourceId: id, targetId: 'film' }) as CanvasEdge)
	setBoard({ edges })
	render(<CompositeRefList nodeId="film" assets={assets} skippedUrls={new Set()} />, { wrapper: LocaleProvider })
	// The film `c` is the only one of its role and the song is a plain sound, so neither is a
	// button.
	expect(screen.getAllByRole('button').map(({ ariaLabel }) => ariaLabel)).toEqual(['a', 'b', 'd', 'e'])
	const moveOn = (name: string) =>
		fireEvent.keyDown(screen.getByRole('button', { name }), { key: 'ArrowRight', altKey: true })
	for (const last of ['b', 'e']) moveOn(last)
	// `b` and `e` are the last of their roles and can't move on. `toBe` also demands that the
	// store keeps the very same array.
	expect(useCanvas.getState().edges).toBe(edges)
	for (const first of ['a', 'd']) moveOn(first)
	// Each pair swaps within the positions it already held: `a` and `b` in 0 and 1, `d` and `e` in
	// 3 and 5. The film and the song stay at 2 and 4.
	expect(useCanvas.getState().edges.map(({ id }) => id)).toEqual(['b', 'a', 'c', 'e', 'song', 'd'])
})

test('of a hundred clips only those around the ones in sight are films that the browser keeps', () => {
	// Seven columns fit: 7 × 32 px and 6 gaps of 6 px make 260, and an eighth would need 298. Two
	// rows take 70 of the 74 px in height.
	vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(266)
	vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(74)
	const clip = (_: unknown, index: number) => {
		return { id: `up:all:${index}`, kind: 'video', assetUrl: `${index}.mp4`, name: `Video${index}` } as const
	}
	// All clips share one source, so they are drawn as images and not as buttons.
	const assets = Array.from({ length: 100 }, clip)
	render(<CompositeRefList nodeId="film" assets={assets} skippedUrls={new Set()} />, { wrapper: LocaleProvider })
	const list = screen.getByRole('list')
	// At the top there are no rows above, which leaves the two in view and two below.
	expect(list.childElementCount).toBe(4 * 7)
	const scroller = list.parentElement!.parentElement!
	// A row and its gap take 38 px, so this brings row 10 to the top, which starts with `Video70`.
	scroller.scrollTop = 10 * 38
	fireEvent.scroll(scroller)
	// Two rows are in view, and up to two more above and below are drawn.
	for (const row of [10, 11]) expect(screen.getByRole('img', { name: `Video${row * 7}` })).toBeTruthy()
	expect(screen.getByRole('list').childElementCount).toBeLessThanOrEqual(6 * 7)
})
