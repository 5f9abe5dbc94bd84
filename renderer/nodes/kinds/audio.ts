import { mediaFiles } from '../assets/mediaFiles'
import { enqueueOrder } from '../jobs/enqueueOrder'
import { AudioTools } from '../overlay/toolbar/MediaTools'
import { AudioNodeBody } from '../sound/AudioNodeBody'
import { SpeechChoices } from '../sound/SpeechChoices'
import { showsSpeech, spokenIn } from '../sound/speech'
import type { NodeKind } from './nodeKind'

/** Holds one sound: an uploaded one, a song, or speech that the node generates. */
export const audio: NodeKind = {
	id: 'audio',
	types: ['audio'],
	canLookLikeImage: false,
	Body: AudioNodeBody,
	Tools: AudioTools,
	Choices: SpeechChoices,
	capability: 'Audio',
	modelPlaceholder: 'node.overlay.modelPlaceholder.audio',
	skillModality: 'audio',
	promptPlaceholder: (node) =>
		node.data?.audioUrl && !showsSpeech(node) ? 'audio.placeholder.replaces' : 'audio.placeholder',
	quickPrompts: [],
	presets: [],
	isShapedByRatio: false,
	size: { width: 280, height: 130 },
	files: mediaFiles('audio', 'one'),
	makes: {
		jobType: 'audio_gen',
		order: enqueueOrder('audio_gen'),
		refusal: () => undefined,
		place: (_data, { assetUrls, fileIds, jobType, input }) => ({
			audioUrl: assetUrls[0],
			fileId: fileIds[0],
			// Songs are shown in nodes of this kind too, and have no spoken text.
			spoken: jobType === 'audio_gen' ? spokenIn(input) : undefined,
			// Removes what is known about the file that this sound replaces.
			audioName: undefined,
			audioSize: undefined,
			audioFileId: undefined,
		}),
		replacesResults: true,
		beside: undefined,
		description: 'node.overlay.commandDesc.audio',
		failure: 'node.overlay.error.audioGenFailed',
	},
}
