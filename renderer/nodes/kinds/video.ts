/*
 * Describes film nodes as one record, used for the built-in type and for plugin types that are
 * drawn as films. A prompt becomes a `video_gen` job through `order`, unless `refusal` finds that
 * the references are too much for one. Finished films reach the node through `place`, which merges
 * them into its data.
 */
import { mergeResultAssets } from '#shared'
import { mediaFiles } from '../assets/mediaFiles'
import { VideoNodeBody } from '../bodies/VideoNodeBody'
import { enqueueOrder } from '../jobs/enqueueOrder'
import { refCapacityError } from '../jobs/refCapacityError'
import { OutputPresetPopover } from '../overlay/OutputPresetPopover'
import { VideoTools } from '../overlay/toolbar/MediaTools'
import type { NodeKind } from './nodeKind'

export const video: NodeKind = {
	id: 'video',
	types: ['video'],
	canLookLikeImage: false,
	Body: VideoNodeBody,
	Tools: VideoTools,
	Choices: OutputPresetPopover,
	capability: 'Video',
	modelPlaceholder: 'node.overlay.modelPlaceholder.video',
	skillModality: 'video',
	promptPlaceholder: 'node.overlay.placeholder.media',
	quickPrompts: [],
	presets: ['aspectRatio', 'resolution', 'durationSec', 'audio'],
	isShapedByRatio: true,
	size: undefined,
	files: mediaFiles('video', 'many'),
	makes: {
		jobType: 'video_gen',
		order: enqueueOrder('video_gen'),
		refusal: refCapacityError('Video'),
		place: (data, result) => {
			const merged = mergeResultAssets(data, result, 'video')
			// The address comes from the merged list and not from the new result alone, so
			// `videoUrl` always matches the first entry of `assetUrls`.
			return { ...merged, videoUrl: merged.assetUrls[0] }
		},
		replacesResults: false,
		beside: undefined,
		description: 'node.overlay.commandDesc.video',
		failure: 'node.overlay.error.videoGenFailed',
	},
}
