import type { CanvasNode, ModelCapability, TASK_BY_JOB_TYPE } from '#shared'
import type { TextKey } from '../../app/locale'
import { mediaKindOfType } from '../../canvas/registry/nodeRegistry'
import type { OutputPresets } from './outputPresets'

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
	jobType?: keyof typeof TASK_BY_JOB_TYPE
	promptPlaceholder: TextKey
	/** Its generation goes by pictures and, some, by films and sounds that are wired into the node. */
	references?: 'images' | 'all'
	/** What people can choose of its output. */
	presets: readonly (keyof OutputPresets)[]
	/** What is made where nobody has chosen a resolution. */
	defaultResolution?: string
	/** While it is empty it has the shape of what it will show. */
	isShapedByRatio?: boolean
}

const MEDIA_PROMPT = 'node.overlay.placeholder.media'

const NODE_KINDS: { [Id in NodeKindId]: NodeKind & { id: Id } } = {
	text: {
		id: 'text',
		capability: 'Text',
		modelPlaceholder: 'node.overlay.modelPlaceholder.default',
		skillModality: 'text',
		promptPlaceholder: 'node.overlay.placeholder.text',
		presets: ['aspectRatio'],
	},
	image: {
		id: 'image',
		capability: 'Image',
		modelPlaceholder: 'node.overlay.modelPlaceholder.image',
		skillModality: 'image',
		jobType: 'image_gen',
		promptPlaceholder: MEDIA_PROMPT,
		references: 'images',
		presets: ['aspectRatio', 'resolution', 'imageCount'],
		isShapedByRatio: true,
	},
	video: {
		id: 'video',
		capability: 'Video',
		modelPlaceholder: 'node.overlay.modelPlaceholder.video',
		skillModality: 'video',
		jobType: 'video_gen',
		promptPlaceholder: MEDIA_PROMPT,
		references: 'all',
		presets: ['aspectRatio', 'resolution', 'durationSec', 'audio'],
		defaultResolution: '720P',
		isShapedByRatio: true,
	},
	audio: {
		id: 'audio',
		capability: 'Audio',
		modelPlaceholder: 'node.overlay.modelPlaceholder.audio',
		skillModality: 'audio',
		jobType: 'audio_gen',
		promptPlaceholder: MEDIA_PROMPT,
		presets: [],
	},
	music: {
		id: 'music',
		capability: 'Music',
		modelPlaceholder: 'node.overlay.modelPlaceholder.default',
		skillModality: 'music',
		jobType: 'music_gen',
		promptPlaceholder: MEDIA_PROMPT,
		presets: [],
	},
	model3d: {
		id: 'model3d',
		capability: '3D',
		modelPlaceholder: 'node.overlay.modelPlaceholder.model3d',
		skillModality: '3d',
		promptPlaceholder: 'node.overlay.placeholder.model3d',
		references: 'images',
		presets: [],
	},
	flow: {
		id: 'flow',
		capability: 'Text',
		modelPlaceholder: 'node.overlay.modelPlaceholder.default',
		skillModality: 'image',
		promptPlaceholder: MEDIA_PROMPT,
		presets: ['aspectRatio', 'resolution', 'imageCount'],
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
