import { isBuiltinType } from '#shared'
import { getBuiltinUi, getNodeBody, getNodeUi } from '../../canvas/registry/nodeRegistry'

/** Nodes of plugins that the app draws: they tell how their jobs stand, and why one has failed. */
export const hasRunLine = (type: string): boolean =>
	!isBuiltinType(type) &&
	!getNodeBody(type) &&
	!getNodeUi(type)?.body?.component &&
	getBuiltinUi(type)?.Body !== undefined
