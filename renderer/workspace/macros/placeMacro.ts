import { type Board, pickLayerForNodes } from '#shared'
import { instantiateMacro } from '../../canvas/macros/instantiateMacro'
import type { MacroTemplate } from '../../canvas/macros/macroTemplate'
import { placeTogether } from '../placeTogether'

const FIRST_PLACE = { x: 200, y: 200 }

/** Adds the nodes of a template to the board, in a place that `placeTogether` finds. Returns their ids too. */
export function placeMacro(macro: MacroTemplate, board: Board): { board: Board; addedIds: string[] } {
	const { nodes, edges, layers, activeLayerId } = board
	const { newNodes, newEdges } = instantiateMacro(macro, { x: 0, y: 0 }, pickLayerForNodes(activeLayerId, layers))
	const placed = placeTogether(newNodes, nodes, FIRST_PLACE)
	return {
		board: { ...board, nodes: [...nodes, ...placed], edges: [...edges, ...newEdges] },
		addedIds: placed.map(({ id }) => id),
	}
}
