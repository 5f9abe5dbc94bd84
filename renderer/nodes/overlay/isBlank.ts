import { type CanvasNode, resultCount } from '#shared'
import { kindOfType } from '../kinds/nodeKinds'
import { textOf } from '../nodeFields'
import { textNodeMode } from '../text/nodeText'

/**
 * Whether a node has neither a result, a text nor a prompt yet. Always `false` for kinds without a `Body`, such as the
 * nodes of a flow chart.
 */
export function isBlank(node: CanvasNode): boolean {
	const { Body, Tools, makes } = kindOfType(node.type)
	const isEmpty = resultCount(node.data) === 0 && !textOf(node.data?.prompt) && textNodeMode(node) === 'menu'
	return Boolean(Body && Tools && makes) && isEmpty
}
