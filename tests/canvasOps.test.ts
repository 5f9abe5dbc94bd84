/*
 * Feeds random batches of operations through the check and then the apply step, as one board grows
 * from round to round. After each accepted batch the board must match the schema, and its nodes
 * must have a layer and no loop of parents. The fixed seed makes a failing round repeatable.
 */
import { expect, test } from 'vitest'
import * as z from 'zod'
import { type Board, type CanvasNode, checkCanvasOps, DEFAULT_LAYERS } from '#shared'
import { boardFields } from '../main/features/canvas/boardSchema'
import { boardIdSets } from '../main/features/canvas/store'
import { applyCanvasOps } from '../renderer/canvas/ops/applyCanvasOps'

/** Returns random numbers that are the same in every run. */
function randomFrom(seed: number) {
	let state = seed
	return (below: number): number => {
		state = (state * 1_103_515_245 + 12_345) % 2_147_483_648
		// The state stays below 2^31, so the result runs from 0 to `below - 1`. For `below` 0 it
		// is 0, which lets `anyOf` fall back to 'nothing' on an empty list.
		return Math.floor((state / 2_147_483_648) * below)
	}
}

const boardSchema = z.object(boardFields)
const emptyBoard = (): Board => ({ nodes: [], edges: [], layers: [...DEFAULT_LAYERS] })

test('ten thousand random batches leave boards that hold together and can be saved', () => {
	const random = randomFrom(20_240_611)
	const maybe = <Value>(value: Value): Value | undefined => (random(3) === 0 ? value : undefined)
	const box = () => ({
		x: maybe(random(4000) - 2000),
		y: maybe(random(4000) - 2000),
		width: maybe(40 + random(400)),
		height: maybe(40 + random(400)),
	})
	let board = emptyBoard()
	const anyOf = (ids: string[]) => ids[random(ids.length)] ?? 'nothing'
	// A quarter of the picks are `t0` to `t3`, the temporary ids that a batch of up to four
	// operations can create. Some name no node.
	const anyNode = () => (random(4) === 0 ? `t${random(4)}` : anyOf(board.nodes.map((node) => node.id)))
	const makers = [
		(index: number) => ({
			op: 'add_node',
			tempId: `t${index}`,
			node: { type: random(2) ? 'group' : 'note', label: 'N', parentId: maybe(anyNode()), ...box() },
		}),
		() => ({ op: 'update_node', id: anyNode(), patch: { parentId: maybe(anyNode()), ...box() } }),
		() => ({ op: 'move_node', id: anyNode(), x: random(2000), y: random(2000) }),
		() => ({ op: 'add_edge', sourceId: anyNode(), targetId: anyNode() }),
		() => ({ op: 'delete_edge', id: anyOf(board.edges.map((edge) => edge.id)) }),
		() => ({ op: 'delete_node', id: anyNode() }),
		() => ({ op: 'layout', kind: 'dag' }),
	]

	let applied = 0
	for (let round = 0; round < 10_000; round++) {
		const batch = Array.from({ length: 1 + random(4) }, (_, index) => makers[random(makers.length)]!(index))
		const plan = checkCanvasOps(batch, boardIdSets(board))
		// Random batches are often invalid. A rejected one leaves the board as it was.
		if (!plan.ok) continue
		applied++
		board = { ...board, ...applyCanvasOps(board, plan.ops, { layerId: DEFAULT_LAYERS[0]!.id }) }
		expect(boardSchema.safeParse(board).error, `round ${round}`).toBeUndefined()
		expect(faultsOf(board.nodes), `round ${round}`).toEqual([])
		// Starting over keeps the boards small.
		if (board.nodes.length > 60) board = emptyBoard()
	}
	// Guards against a test that passes because nearly every batch was rejected.
	expect(applied).toBeGreaterThan(2000)
})

function faultsOf(nodes: CanvasNode[]): string[] {
	const byId = new Map(nodes.map((node) => [node.id, node]))
	return nodes.flatMap((node) => {
		if (!node.layerId) return [`${node.id} is on no layer`]
		let ancestor = byId.get(node.parentId ?? '')
		// Without a loop the walk runs out of parents within `nodes.length` steps. If two nodes
		// are each other's parent, an ancestor is still set after two steps, which reveals the
		// loop.
		for (let steps = 0; ancestor && steps < nodes.length; steps++) ancestor = byId.get(ancestor.parentId ?? '')
		return ancestor ? [`${node.id} is its own ancestor`] : []
	})
}
