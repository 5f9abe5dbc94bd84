/*
 * Checks how stored nodes and boards are completed for the editor, where a new node finds room,
 * and the shared arithmetic for aspect ratios and result grids. Nearly all cases are tables of
 * input and expected output for functions that are called directly.
 */
import { expect, test, vi } from 'vitest'
import { aspectHeightRatio, type CanvasNode, type Layer, resultCellWidth, resultCount, resultGridSize } from '#shared'
import { findFreeSlot } from './findFreeSlot'
import { normalizeNode } from './normalizeNode'
import { openBoard, receiveBoard } from './receiveBoard'

/**
 * `more` is spread last, so it can replace any of the defaults, including the id and the layer.
 */
const node = (type: string, data?: object, more: Partial<CanvasNode> = {}) =>
	({ id: 'n', type, label: type, x: 0, y: 0, width: 200, height: 100, layerId: 'a', data, ...more }) as CanvasNode

// Extra keys such as jobId survive because these schemas are loose, and '720P' passes because a
// resolution may be any string.
test.each([
	['image', undefined, { prompt: '', aspectRatio: '9:16', resolution: '1K', imageCount: 1 }],
	['image', { resolution: '720P', jobId: 'j' }, { resolution: '720P', jobId: 'j', imageCount: 1 }],
	['video', { prompt: 'p' }, { prompt: 'p', durationSec: 5, aspectRatio: '9:16' }],
	['note', { anything: [1] }, { anything: [1] }],
])('%s data %j is completed', (type, data, expected) => {
	expect(normalizeNode(node(type, data)).data).toMatchObject(expected)
})

// The schemas of script and video_composite are not loose, so they drop stage and old. A publish
// node has no schema and comes back untouched, even without data.
test.each([
	['script', { rawText: 'x', stage: 'shots' }, { rawText: 'x', scriptId: null }],
	['video_composite', { old: 1 }, { mode: 'grid', ratio: '9:16', number: false }],
	['publish', undefined, undefined],
])('%s data %j becomes exactly %j', (type, data, expected) => {
	expect(normalizeNode(node(type, data)).data).toEqual(expected)
})

// Zero is below the minimum of 1. One bad field fails the whole parse, so not even the missing
// prompt is filled in.
test.each([
	['image', { imageCount: 0 }],
	['video', { durationSec: 0 }],
])('%s data %j is kept and warned about', (type, data) => {
	const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
	expect(normalizeNode(node(type, data)).data).toEqual(data)
	const text = `[normalizeNode] schema parse failed for node n (type=${type}); keeping raw data`
	expect(warn).toHaveBeenCalledExactlyOnceWith(text, expect.any(Array))
})

test.each([
	['opened', openBoard],
	['taken over from another window', receiveBoard],
])('a board %s shows every node and keeps what a script node was doing', (_how, receive) => {
	// The script schema knows neither stage nor activeScene. They survive because receiveBoard
	// lays the normalized data over the stored data, which also adds scriptId.
	const data = { rawText: 'x', stage: 'shots', activeScene: 2 }
	const board = { nodes: [node('script', data, { layerId: 'gone' })], edges: [], layers: [{ id: 'a' } as Layer] }
	// The board names no active layer, so the second argument decides.
	const received = receive(board, 'a')
	expect(received.activeLayerId).toBe('a')
	expect(received.nodes[0]).toMatchObject({ layerId: 'a', data: { ...data, scriptId: null } })
})

test.each([
	['16:9', 9 / 16],
	[' 4 : 3 ', 0.75],
	['0:1', 1],
	['auto', 1],
	[undefined, 1],
])('height over width of %j', (ratio, expected) => {
	expect(aspectHeightRatio(ratio)).toBe(expected)
})

// With cells 100 wide, five results take three columns and two rows: 3 × 100 + 2 × 6 = 312 by 2 ×
// 100 + 6 = 206. At 9/16 a cell is 56.25 high, so two rows give 118.5, rounded to 119. Forty
// results stop at three rows.
test.each([
	[{ count: 5, expanded: true }, 1, [312, 206]],
	[{ count: 5, expanded: false }, 1, [100, 100]],
	[{ count: 4, expanded: true }, 9 / 16, [206, 119]],
	// The grid scrolls if it has too many results.
	[{ count: 40, expanded: true }, 1, [312, 312]],
])('results %j of ratio %d', (grid, ratio, [width, height]) => {
	expect(resultGridSize(100, ratio, grid)).toEqual({ width, height })
	expect(resultCellWidth(width!, grid)).toBe(100)
})

// An imageUrl that repeats an entry of assetUrls adds nothing to the count.
test.each([
	[{ fileIds: [], assetUrls: ['a', 'b'], imageUrl: 'a' }, 2],
	[{ fileIds: ['b'], assetUrls: ['a', 'b'] }, 2],
	[{ videoUrl: 'v' }, 1],
	[{}, 0],
])('%j holds %i results', (data, count) => {
	expect(resultCount(data)).toBe(count)
})

test('a free slot lies below what is beside the source, also when that sits in a group', () => {
	const group = node('group', {}, { id: 'g', x: 300, y: -400, width: 50, height: 50 })
	// Its position is relative to the group, so on the canvas it lies at 280, 0. That is exactly
	// the first place tried, 200 + 80 to the right of the source. One step of 100 + 24 leads to y
	// = 124.
	const child = node('note', {}, { id: 'c', parentId: 'g', x: -20, y: 400 })
	const source = { x: 0, y: 0, width: 200, height: 100 }
	// Encloses the source and is therefore ignored. If it counted, the slot would only be free at
	// y = 1984, below the frame.
	const frame = node('frame', {}, { id: 'f', x: -50, y: -50, width: 2000, height: 2000 })
	expect(findFreeSlot(source, { width: 200, height: 100 }, [frame, group, child])).toEqual({ x: 280, y: 124 })
})
