import { type CanvasNode, resultCount } from '#shared'
import { kindOfType } from '../kinds/nodeKinds'
import { textOf } from '../nodeFields'
import { textNodeMode } from '../text/nodeText'

/** A node that will show what its prompt makes, with neither result, text nor prompt. */
export function isBlank(node: CanvasNode): boolean {
	const { Body, Tools, makes } = kindOfType(node.type)
	const isEmpty = resultCount(node.data) === 0 && !textOf(node.data?.prompt) && textNodeMode(node) === 'menu'
	return Boolean(Body && Tools && makes) && isEmpty
}
