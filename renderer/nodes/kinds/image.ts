/*
 * Describes picture nodes as one record, which `kindOfNode` also returns for flow-like nodes that
 * look like pictures. A prompt passes through `order`, which describes an `image_gen` job, and
 * `refusal` can block it when the references are too much. The results come back through `place`,
 * which merges them into the node's data.
 */
import { mergeResultAssets } from '#shared'
import { mediaFiles } from '../assets/mediaFiles'
import { ImageNodeBody } from '../bodies/ImageNodeBody'
import { enqueueOrder } from '../jobs/enqueueOrder'
import { refCapacityError } from '../jobs/refCapacityError'
import { OutputPresetPopover } from '../overlay/OutputPresetPopover'
import { ImageTools } from '../overlay/toolbar/MediaTools'
import type { NodeKind } from './nodeKind'

export const image: NodeKind = {
	id: 'image',
	types: ['image'],
	canLookLikeImage: false,
	Body: ImageNodeBody,
	Tools: ImageTools,
	Choices: OutputPresetPopover,
	capability: 'Image',
	modelPlaceholder: 'node.overlay.modelPlaceholder.image',
	skillModality: 'image',
	promptPlaceholder: 'node.overlay.placeholder.media',
	quickPrompts: [],
	presets: ['aspectRatio', 'resolution', 'imageCount'],
	isShapedByRatio: true,
	size: undefined,
	files: mediaFiles('image', 'many'),
	makes: {
		jobType: 'image_gen',
		order: enqueueOrder('image_gen'),
		refusal: refCapacityError('Image'),
		place: (data, result) => {
			const merged = mergeResultAssets(data, result, 'image')
			// Set after the spread, so it wins over an `imageUrl` in the merged data; an empty
			// list gives `undefined`.
			return { ...merged, imageUrl: merged.assetUrls[0] }
		},
		replacesResults: false,
		beside: undefined,
		description: 'node.overlay.commandDesc.image',
		failure: 'node.overlay.error.imageGenFailed',
	},
}
