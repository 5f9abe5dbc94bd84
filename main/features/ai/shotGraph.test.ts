/*
 * Checks the way from a model's loose answer to operations for a board: finding the JSON, then
 * turning shots into nodes and edges.
 */
import { expect, test } from 'vitest'
import { checkCanvasOps } from '#shared'
import { extractJson } from './jsonExtract'
import { shotsToCanvasOps } from './shotGraph'

test('shots stand in rows of four, with an edge from what each derives from; what has no picture yet is a text', () => {
	const ops = shotsToCanvasOps([
		{ id: ' s1 ', kind: 'Image', heading: 'Roof', action: 'Rain falls.', refs: ['s5', 's1', 'unknown'] },
		{ id: 's1', refs: ['s3'] },
		{ id: 's3', kind: 'collage', heading: 'INT. ATTIC - NIGHT', action: 'A lamp goes out.' },
		{},
		{ id: 5, kind: 'video', refs: 's1' },
	])
	// The second `s1` adds no node, but its ref still gives the edge. The shot without an id gives
	// nothing, yet keeps its place, so shot 5 opens the second row.
	expect(ops).toMatchObject([
		{ tempId: 's1', node: { type: 'image', label: 'Roof', description: 'Rain falls.', x: 120, y: 120 } },
		{
			tempId: 's3',
			node: {
				type: 'prompt',
				label: 'INT. ATTIC - NIGHT',
				x: 920,
				data: { text: 'INT. ATTIC - NIGHT\n\nA lamp goes out.', shotKind: 'collage' },
			},
		},
		{ tempId: '5', node: { type: 'video', label: 'Shot 5', x: 120, y: 340, data: { prompt: 'Shot 5' } } },
		{ op: 'add_edge', sourceId: 's3', targetId: 's1' },
	])
	expect(checkCanvasOps(ops, { nodeIds: [], edgeIds: [], parentOf: new Map() }).ok).toBe(true)
})

// The string `",]"` survives because candidates are tried unchanged before trailing commas are
// removed.
test.each([
	['```JSON\n{"a": [1, 2,],}\n``` That is all. }', { a: [1, 2] }],
	['<think>{"a": 0}</think>\nHere it is: {"a": ",]"} Enjoy!', { a: ',]' }],
	['{"a": 1}</think>', { a: 1 }],
	['} no {', null],
])('JSON is found in %j', (text, value) => {
	expect(extractJson(text)).toEqual(value)
})
