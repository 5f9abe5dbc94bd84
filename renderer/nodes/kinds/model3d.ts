/*
 * Describes nodes that hold a 3-D model and ties their orders to a check that the service can be
 * used at all. `order` builds the request from the prompt or a picture, `refusal` asks the main
 * process first, and `place` stores the result with its format.
 */
import { isReason } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { Refusal } from '../generation/Refusal'
import { modelOrder } from '../jobs/modelOrder'
import { FormatChoices } from '../model3d/FormatChoices'
import { Model3DNodeBody } from '../model3d/Model3DNodeBody'
import { formatOf, modelFiles, withModel } from '../model3d/modelFiles'
import { ModelTools } from '../overlay/toolbar/ModelTools'
import type { NodeKind } from './nodeKind'

export const model3d: NodeKind = {
	id: 'model3d',
	types: ['model3d'],
	canLookLikeImage: false,
	Body: Model3DNodeBody,
	Tools: ModelTools,
	Choices: FormatChoices,
	capability: '3D',
	modelPlaceholder: 'node.overlay.modelPlaceholder.model3d',
	skillModality: '3d',
	promptPlaceholder: 'node.overlay.placeholder.model3d',
	quickPrompts: [],
	presets: [],
	isShapedByRatio: false,
	size: undefined,
	files: modelFiles,
	makes: {
		jobType: 'threed_gen',
		order: modelOrder,
		refusal: async () => {
			const { available } = await ipcClient.gen.threed.available.invoke()
			if (available) return undefined
			const why = await ipcClient.routes.resolve.invoke('text-to-3d').catch((error: unknown) => error)
			// A failed lookup arrives here as a value. Only `switchedOff` is thrown on, to keep
			// its own reason; a successful lookup or another error ends in the general refusal
			// below.
			if (isReason(why, 'switchedOff')) throw why
			return new Refusal(translateStored('node.overlay.error.model3dVendor'), 'ai_providers')
		},
		// A stored format wins: with `obj` in the data, `obj` stays whatever the first address
		// says. `modelOrder` reads this field for the next order.
		place: (data, result) => ({ ...withModel(result), format: data.format ?? formatOf(result.assetUrls[0]) }),
		replacesResults: true,
		beside: { kind: 'model3d', name: 'node.type.model3d' },
		description: 'node.overlay.commandDesc.model3d',
		failure: 'node.overlay.error.model3dGenFailed',
	},
}
