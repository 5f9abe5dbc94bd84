/*
 * Checks a node's references against what can be ordered and turns an overload into a translated
 * refusal; the picture and film kinds each bind their capability first.
 */
import type { CanvasNode } from '#shared'
import { overloadOf } from '#vendors'
import { translateStored } from '../../core/locale'
import { Refusal } from '../generation/Refusal'
import type { WiredNodes } from '../references/upstreamAssets'
import { wishOf } from './enqueueOrder'

/** The error if the node's references make an order impossible, else `undefined`. */
export const refCapacityError =
	(capability: 'Image' | 'Video') =>
	(node: CanvasNode, board: WiredNodes): Refusal | undefined => {
		const overload = overloadOf(wishOf(node, board), capability)
		// The fault selects the text key.
		return overload && new Refusal(translateStored(`refCapacity.${overload.fault}`, overload.gaps))
	}
