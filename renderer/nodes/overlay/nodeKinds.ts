import type { CanvasNode, JobType, ModelCapability } from '#shared'
import type { TextKey } from '../../app/locale'
import { mediaKindOfType } from '../../canvas/registry/nodeRegistry'

export type NodeKindId = 'text' | 'image' | 'video' | 'audio' | 'music' | 'model3d' | 'flow'
export type SkillModality = 'image' | 'video' | 'audio' | 'music' | '3d' | 'text'

/** What the bars of a selected node go by. Each node is of exactly one kind. */
export interface NodeKind {
	id: NodeKindId
	/** The models that can run it. */
	capability: ModelCapability
	modelPlaceholder: TextKey
	skillModality: SkillModality
	/** What its cost is estimated for. */
	jobType?: JobType
	promptPlaceholder: TextKey
	/** Its generation goes by pictures and, some, by films and sounds that are wired into the node. */
	references?: 'images' | 'all'
}

const MEDIA_PROMPT = 'node.overlay.placeholder.media'

const NODE_KINDS: { [Id in NodeKindId]: NodeKind & { id: Id } } = {
	text: {
		id: 'text',
		capability: 'Text',
		modelPlaceholder: 'node.overlay.modelPlaceholder.default',
		skillModality: 'text',
		promptPlaceholder: 'node.overlay.placeholder.text',
	},
	image: {
		id: 'image',
		capability: 'Image',
		modelPlaceholder: 'node.overlay.modelPlaceholder.image',
		skillModality: 'image',
		jobType: 'image_gen',
		promptPlaceholder: MEDIA_PROMPT,
		references: 'images',
	},
	video: {
		id: 'video',
		capability: 'Video',
		modelPlaceholder: 'node.overlay.modelPlaceholder.video',
		skillModality: 'video',
		jobType: 'video_gen',
		promptPlaceholder: MEDIA_PROMPT,
		references: 'all',
	},
	audio: {
		id: 'audio',
		capability: 'Audio',
		modelPlaceholder: 'node.overlay.modelPlaceholder.audio',
		skillModality: 'audio',
		jobType: 'audio_gen',
		promptPlaceholder: MEDIA_PROMPT,
	},
	music: {
		id: 'music',
		capability: 'Music',
		modelPlaceholder: 'node.overlay.modelPlaceholder.default',
		skillModality: 'music',
		jobType: 'music_gen',
		promptPlaceholder: MEDIA_PROMPT,
	},
	model3d: {
		id: 'model3d',
		capability: '3D',
		modelPlaceholder: 'node.overlay.modelPlaceholder.model3d',
		skillModality: '3d',
		promptPlaceholder: 'node.overlay.placeholder.model3d',
		references: 'images',
	},
	flow: {
		id: 'flow',
		capability: 'Text',
		modelPlaceholder: 'node.overlay.modelPlaceholder.default',
		skillModality: 'image',
		promptPlaceholder: MEDIA_PROMPT,
	},
}

const KIND_OF_TYPE = new Map<string, NodeKindId>([
	['gen_music', 'music'],
	['model3d', 'model3d'],
])

/** The type decides; a node whose type makes nothing by itself makes pictures once it looks like one that does. */
export function kindOfNode(node: Pick<CanvasNode, 'type' | 'icon' | 'label' | 'data'>): NodeKind {
	const typed = KIND_OF_TYPE.get(node.type) ?? mediaKindOfType(node.type)
	return NODE_KINDS[typed ?? (looksLikeImage(node) ? 'image' : 'flow')]
}

const looksLikeImage = ({ icon, label, data = {} }: Pick<CanvasNode, 'icon' | 'label' | 'data'>): boolean =>
	icon === 'Image' ||
	icon === 'ImageIcon' ||
	/image|picture/.test(label) ||
	Boolean(data.imageUrl) ||
	Boolean(data.aspectRatio)
