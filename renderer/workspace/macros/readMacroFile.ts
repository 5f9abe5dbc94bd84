import type { Board } from '#shared'
import { macroFromSelection } from '../../canvas/macros/buildMacro'
import { MACRO_CATEGORIES, type MacroTemplate, readMacro } from '../../canvas/macros/macroTemplate'
import { completeBoard } from '../../canvas/workspace/completeBoard'
import { parseJson } from '../../core/pageStorage'

const TEXTS = { name: '', description: '', category: MACRO_CATEGORIES[0], tags: [] }

/** Reads a template from a file, or makes one of an exported board. `undefined` for other files. */
export function readMacroFile(text: string): MacroTemplate | undefined {
	const content = parseJson(text)
	if (!isBoard(content)) return readMacro(content)
	const board = completeBoard(content)
	const ids = board.nodes.map(({ id }) => id)
	return macroFromSelection(board, ids, TEXTS)
}

/** Nodes of a board have `x` and `y`. Those of a template have `relX` and `relY` instead. */
function isBoard(content: unknown): content is Board {
	const { nodes, edges } = Object(content)
	return Array.isArray(nodes) && Array.isArray(edges) && nodes.some((node) => Number.isFinite(node?.x))
}
