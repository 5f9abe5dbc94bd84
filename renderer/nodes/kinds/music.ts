/*
 * Describes nodes that order songs but leave the playing to others. `order` describes a
 * `music_gen` job, `place` notes a result in this node, and `beside` has the songs put into nodes
 * of the audio kind, whose own `place` leaves `spoken` unset for this job type.
 */
import { enqueueOrder } from '../jobs/enqueueOrder'
import { FlowTools } from '../overlay/toolbar/FlowTools'
import { MusicNodeBody } from '../sound/MusicNodeBody'
import { SongNote } from '../sound/SongNote'
import type { NodeKind } from './nodeKind'

/** Makes songs. Each song becomes a sound node beside this one. */
export const music: NodeKind = {
	id: 'music',
	types: ['gen_music'],
	canLookLikeImage: false,
	Body: MusicNodeBody,
	Tools: FlowTools,
	Choices: SongNote,
	capability: 'Music',
	modelPlaceholder: 'node.overlay.modelPlaceholder.default',
	skillModality: 'music',
	promptPlaceholder: 'music.placeholder',
	quickPrompts: [],
	presets: [],
	isShapedByRatio: false,
	size: undefined,
	files: undefined,
	makes: {
		jobType: 'music_gen',
		order: enqueueOrder('music_gen'),
		refusal: () => undefined,
		// Keeps the first address only, or `undefined` if the list is empty.
		place: (_data, { assetUrls }) => ({ assetUrl: assetUrls[0] }),
		replacesResults: false,
		beside: { kind: 'audio', name: 'music.song' },
		description: 'node.overlay.commandDesc.music',
		failure: 'node.overlay.error.musicGenFailed',
	},
}
