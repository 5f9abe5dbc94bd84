import type { CanvasNode, NodeData } from '#shared'
import { nodeById } from '../../canvas/store'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { textOf, withData } from '../nodeFields'
import { nodeFontSize } from './nodeText'

/** The font size and background colour of a node's text, with functions to change them. */
export function textLook(node: CanvasNode) {
	const change = (changes: NodeData) => {
		const latest = nodeById(node.id)
		if (latest) changeNode(node.id, withData(latest, changes))
	}
	return {
		fontSize: nodeFontSize(node),
		onFontSize: (fontSize: number) => change({ fontSize }),
		bgColor: textOf(node.data?.bgColor),
		onBgColor: (bgColor: string | undefined) => change({ bgColor }),
	}
}
