import type { CanvasNode } from '#shared'
import { filmOverload } from '#vendors'
import { translateStored } from '../../core/locale'
import { Refusal } from '../generation/Refusal'
import type { WiredNodes } from '../references/upstreamAssets'
import { wishOf } from './enqueueOrder'

/** Why the node's model can't work with all that is connected; nothing when it can. */
export function refCapacityError(node: CanvasNode, board: WiredNodes): Refusal | undefined {
	const overload = filmOverload(wishOf(node, board))
	return overload && new Refusal(translateStored(`refCapacity.${overload.fault}`, overload.gaps))
}
