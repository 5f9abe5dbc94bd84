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
		// The pictures of a style are left out, because the 3-D model would get the form of what they show.
		refImageUrl: [...own, ...images][0],
		providerId,
		model,
		...skillsPayload(node),
	})
	return {
		task: request.refImageUrl ? 'image-to-3d' : 'text-to-3d',
		// The price of a 3-D model isn't known before it is made.
		priced: undefined,
		request,
		submit: (jobId) => ipcClient.gen.threed.run.invoke({ ...request, jobId, nodeId: node.id }),
	}
}
