/*
 * Runs batches through planning, reading from outside, aspect clean-up and summing up, and
 * compares the results with plain data. The planning tests skip the Zod schema and use counted
 * ids, so whole results can be compared. The tests of outside batches go through `checkCanvasOps`,
 * where ids are random and malformed input comes back as errors. One small board serves both
 * groups.
 */
import { expect, test } from 'vitest'
import type { CanvasOp } from './canvasOp'
import { checkCanvasOps } from './checkCanvasOps'
import { normalizeAspectFields } from './normalizeAspectFields'
import { type PlannedOp, type PlanOpsResult, planOps } from './planOps'
import { summarizeOps } from './summarizeOps'

/**
 * `group` holds `child`, which holds `grandchild`; `other` stands alone. The planner copies these
 * ids into its own sets and map, so a batch that deletes something leaves the board intact for the
 * next case.
 */
const board = {
	nodeIds: ['group', 'child', 'grandchild', 'other'],
	edgeIds: ['wire'],
	parentOf: new Map([
		['child', 'group'],
		['grandchild', 'child'],
	]),
}

/**
 * Fields in `node` replace the defaults, so a case names only what it is about.
 */
const add = (tempId: string, node: object = {}) => ({
	op: 'add_node',
	tempId,
	node: { type: 'note', label: 'N', ...node },
})
const update = (id: string, patch: object) => ({ op: 'update_node', id, patch })
const move = (id: string) => ({ op: 'move_node', id, x: 1, y: 2 })
const remove = (id: string) => ({ op: 'delete_node', id })
const connect = (sourceId: string, targetId: string) => ({ op: 'add_edge', sourceId, targetId })

/**
 * The cast lets a case hold ops that the schema would stop earlier, such as a layout of kind
 * `tree`, so that the planner's own checks are reached.
 */
const plan = (...ops: object[]): PlanOpsResult => {
	// Starts again for each batch. Nodes and edges draw from the same count, and a refused op
	// draws none.
	let made = 0
	return planOps(ops as CanvasOp[], board, () => `new${++made}`)
}

const missing = (what: string, id: string) =>
	`references ${what} "${id}", which does not exist at this point in the batch`

// Each row holds a name, a batch and then one or more expected errors. Ops after a refused one are
// still checked: when `a` is given twice, the first `a` stays valid, so the move at index 2 adds
// no error.
test.each<[string, object[], ...[index: number, code: string, message: string][]]>([
	[
		'a temporary id given twice',
		[add('a'), add('a'), move('a')],
		[1, 'duplicate-temp-id', 'tempId "a" was already used earlier in this batch'],
	],
	['a blank label', [add('a', { label: '   ' })], [0, 'empty-label', 'add_node requires a non-empty label']],
	[
		'a parent that comes later',
		[add('a', { parentId: 'b' }), add('b')],
		[0, 'unknown-parent', `add_node ${missing('parent', 'b')}`],
	],
	[
		'an empty new parent',
		[update('other', { parentId: '' })],
		[0, 'unknown-parent', `update_node ${missing('parent', '')}`],
	],
	['a deleted node', [remove('other'), move('other')], [1, 'unknown-node', `move_node ${missing('node', 'other')}`]],
	[
		'a node made and deleted',
		[add('other'), remove('other'), move('other')],
		[2, 'unknown-node', `move_node ${missing('node', 'other')}`],
	],
	[
		'its own parent',
		[update('other', { parentId: 'other' })],
		[0, 'cycle', 'update_node would make "other" a parent of its own ancestor "other" (cycle)'],
	],
	[
		'a child of its grandchild',
		[update('group', { parentId: 'grandchild' })],
		[0, 'cycle', 'update_node would make "group" a parent of its own ancestor "grandchild" (cycle)'],
	],
	[
		'a cycle made within the batch',
		[update('group', { parentId: 'other' }), update('other', { parentId: 'child' })],
		[1, 'cycle', 'update_node would make "other" a parent of its own ancestor "child" (cycle)'],
	],
	['an edge to itself', [connect('other', 'other')], [0, 'self-loop', 'add_edge would connect a node to itself']],
	['an edge between nothing', [connect('x', 'y')], [0, 'unknown-node', `add_edge ${missing('node', 'x')}`]],
	[
		'an edge deleted twice',
		[
			{ op: 'delete_edge', id: 'wire' },
			{ op: 'delete_edge', id: 'wire' },
		],
		[1, 'unknown-edge', `delete_edge ${missing('edge', 'wire')}`],
	],
	['a layout nobody knows', [{ op: 'layout', kind: 'tree' }], [0, 'unknown-layout', 'unknown layout kind "tree"']],
	[
		'two faults among sound ops',
		[move('x'), move('other'), remove('y')],
		[0, 'unknown-node', `move_node ${missing('node', 'x')}`],
		[2, 'unknown-node', `delete_node ${missing('node', 'y')}`],
	],
])('refuses %s', (_case, ops, ...errors) => {
	// Compares the full list, so an error too many fails the case just as a missing one does.
	expect(plan(...ops)).toEqual({
		ok: false,
		errors: errors.map(([index, code, message]) => ({ index, code, message })),
	})
})

test('references become the ids of what the batch made, before those of the board', () => {
	const result = plan(
		add('other', { data: { ratio: '16:9' }, parentId: '' }),
		add('inside', { parentId: 'other' }),
		connect('other', 'child'),
		update('inside', { parentId: 'group', data: { ratio: '1:1' } }),
		remove('group'),
		remove('child'),
	)
	// The temporary id `other` hides the board's node, so the edge starts at `new1`, while `child`
	// is still the board's. An empty parent on a new node is left out. The note's `ratio` becomes
	// `aspectRatio`, but the update names no type and keeps `ratio`. Deleting `group` leaves
	// `child` known, so its own deletion is accepted.
	expect(result).toEqual({
		ok: true,
		tempIds: { other: 'new1', inside: 'new2' },
		ops: [
			{ op: 'add_node', id: 'new1', node: { type: 'note', label: 'N', data: { aspectRatio: '16:9' } } },
			{ op: 'add_node', id: 'new2', node: { type: 'note', label: 'N', parentId: 'new1' } },
			{ op: 'add_edge', id: 'new3', sourceId: 'new1', targetId: 'child' },
			{ op: 'update_node', id: 'new2', patch: { parentId: 'group', data: { ratio: '1:1' } } },
			{ op: 'delete_node', id: 'group' },
			{ op: 'delete_node', id: 'child' },
		],
	})
})

// The index is the first part of the issue's path: a bad type in the second op gives 1. Faults of
// the list itself, such as 201 ops where 200 are allowed, have an empty path and give -1.
test.each([
	['a type no batch may add', [move('other'), add('a', { type: 'frame' })], 1, /^1\.node\.type: /],
	['a colour', [add('a', { color: 'red' })], 0, /^0\.node\.color: expected a hex colour like #3b82f6$/],
	['too many ops', Array.from({ length: 201 }, () => move('other')), -1, /^<batch>: /],
	['no list', 'ops', -1, /^<batch>: /],
])('a malformed batch is answered with data: %s', (_case, batch, index, message) => {
	expect(checkCanvasOps(batch, board)).toEqual({
		ok: false,
		errors: [{ index, code: 'malformed', message: expect.stringMatching(message) }],
	})
})

test('a sound batch from outside loses unknown keys, but none of a node’s data', () => {
	const result = checkCanvasOps([add('a', { data: { any: [1] }, layerId: 'x' })], board)
	// Only part of the result is compared, because the new node's id is a random UUID.
	expect(result).toMatchObject({ ok: true, ops: [{ node: { type: 'note', label: 'N', data: { any: [1] } } }] })
	// `toMatchObject` ignores surplus keys, so the dropped `layerId` needs a check of its own.
	expect(result.ok && result.ops[0]).not.toHaveProperty('node.layerId')
})

// A blank value counts as absent, and if both are blank the data comes back as it was. Without a
// type, a lone `ratio` stays, since it may belong to a composite.
test.each([
	[{ ratio: '16:9' }, 'image', { aspectRatio: '16:9' }],
	[{ aspectRatio: ' ', ratio: '16:9' }, 'image', { aspectRatio: '16:9' }],
	[{ aspectRatio: '1:1' }, 'video_composite', { ratio: '1:1' }],
	[{ aspectRatio: '1:1', ratio: '16:9' }, undefined, { aspectRatio: '1:1' }],
	[{ ratio: '16:9' }, undefined, { ratio: '16:9' }],
	[{ ratio: ' ', seed: 1 }, 'image', { ratio: ' ', seed: 1 }],
])('aspect of %j on type %s', (data, type, expected) => {
	expect(normalizeAspectFields(data, type)).toEqual(expected)
})

test('a summary counts nodes that change, and new ones once whatever else happens to them', () => {
	const ops = [add('new', {}), update('new', {}), move('a'), move('b'), update('b', {}), update('c', {})]
	// The spread comes last, so `id: 'new'` reaches only the added node, which has no id yet; the
	// others keep theirs.
	const planned = [...ops.map((op) => ({ id: 'new', ...op })), { op: 'layout', kind: 'dag' }] as PlannedOp[]
	// The changes name new, a, b, b and c. Without the new node and the repeated b, three updates
	// remain.
	expect(summarizeOps(planned)).toEqual({
		added: 1,
		updated: 3,
		deleted: 0,
		edgesAdded: 0,
		edgesDeleted: 0,
		relayout: true,
	})
})
