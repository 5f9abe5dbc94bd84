import { isBuiltinType } from '#shared'
import { getBuiltinUi, getNodeBody, getNodeUi } from '../../canvas/registry/nodeRegistry'

/** Does the app draw the nodes of this plugin type? Then they show the state of their job, or why it has failed. */
export const hasRunLine = (type: string): boolean =>
	!isBuiltinType(type) &&
	!getNodeBody(type) &&
	!getNodeUi(type)?.body?.component &&
	getBuiltinUi(type)?.Body !== undefined
