import { definedOnly } from '#shared'
import { promptOf } from '#vendors'
import { ipcClient } from '../../core/ipcClient'
import type { Generation } from '../kinds/nodeKind'
import { nodeModelRef } from '../models'
import { skillsPayload, textOf } from '../nodeFields'
import { wishOf } from './enqueueOrder'

type ModelRequest = Parameters<typeof ipcClient.gen.threed.run.invoke>[0]

/** A 3-D model, made from a picture where there is one. */
export const modelOrder: Generation['order'] = (node, board, prompt) => {
	const wish = wishOf(node, board, prompt)
	const { own, images, look } = wish.material
	const { providerId, modelId: model } = nodeModelRef(node)
	const request = definedOnly({
		prompt: promptOf(wish),
		styleLine: look?.line,
		format: (textOf(node.data?.format) ?? 'glb') as ModelRequest['format'],
		// The model takes the shape of the picture, which that of a style is not.
		refImageUrl: [...own, ...images][0],
		providerId,
		model,
		...skillsPayload(node),
	})
	return {
		task: request.refImageUrl ? 'image-to-3d' : 'text-to-3d',
		// Nobody says what a model costs before it is made.
		priced: undefined,
		request,
		submit: (jobId) => ipcClient.gen.threed.run.invoke({ ...request, jobId, nodeId: node.id }),
	}
}
