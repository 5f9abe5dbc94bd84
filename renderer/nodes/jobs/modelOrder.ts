import { ipcClient } from '../../core/ipcClient'
import type { Generation } from '../kinds/nodeKind'
import { skillsPayload } from '../nodeFields'
import { buildModel3dRequest } from './buildJobInput'

/** A 3-D model, made from a picture where there is one. */
export const modelOrder: Generation['order'] = (node, board, prompt) => {
	const request = { ...buildModel3dRequest(node, board, prompt), ...skillsPayload(node) }
	return {
		task: request.refImageUrl ? 'image-to-3d' : 'text-to-3d',
		// Nobody says what a model costs before it is made.
		priced: undefined,
		request,
		submit: (jobId) => ipcClient.gen.threed.run.invoke({ ...request, jobId, nodeId: node.id }),
	}
}
