import { buildMusicJobInput } from '../jobs/buildSoundJobInput'
import { enqueueOrder } from '../jobs/enqueueOrder'
import { FlowTools } from '../overlay/toolbar/FlowTools'
import { MusicNodeBody } from '../sound/MusicNodeBody'
import type { NodeKind } from './nodeKind'

/** Makes songs, each a sound of its own beside the node. */
export const music: NodeKind = {
	id: 'music',
	types: ['gen_music'],
	canLookLikeImage: false,
	Body: MusicNodeBody,
	Tools: FlowTools,
	Choices: undefined,
	capability: 'Music',
	modelPlaceholder: 'node.overlay.modelPlaceholder.default',
	skillModality: 'music',
	promptPlaceholder: 'music.placeholder',
	quickPrompts: [],
	references: undefined,
	presets: [],
	defaultResolution: '1080P',
	isShapedByRatio: false,
	size: undefined,
	files: undefined,
	lends: [],
	makes: {
		jobType: 'music_gen',
		order: (node, _board, prompt) => enqueueOrder(node, { type: 'music_gen', ...buildMusicJobInput(node, prompt) }),
		refusal: () => undefined,
		place: (_data, { assetUrls }) => ({ assetUrl: assetUrls[0] }),
		replacesResults: false,
		beside: 'audio',
		description: 'node.overlay.commandDesc.music',
		failure: 'node.overlay.error.musicGenFailed',
	},
}
