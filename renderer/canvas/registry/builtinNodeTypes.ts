/*
 * Builds the definitions of the built-in node types by joining the shared list of types with a
 * table of their looks. The node registry starts out with these definitions, and `createNode`
 * fills what a definition lacks from the fallback. Texts are looked up when they are read, the
 * rest is fixed.
 */
import { BUILTIN_TYPES, type BuiltinType } from '#shared'
import type { NodeTypeDef } from '../../contributions/nodeTypeDef'
import { storedLocaleText } from '../../core/locale'

type Look = [
	icon: string,
	color: string,
	size: [width: number, height: number],
	defaultData?: NodeTypeDef['defaultData'],
]

/**
 * The `Record` type makes a built-in type without a look a compile error. Default data is shared
 * by all readers of a definition, so `createNode` clones it for each node.
 */
const LOOKS: Record<BuiltinType, Look> = {
	start: ['Play', '#10b981', [180, 80]],
	end: ['Flag', '#ef4444', [180, 80]],
	process: ['Box', '#3b82f6', [200, 100]],
	decision: ['Diamond', '#f59e0b', [200, 120]],
	database: ['Database', '#0ea5e9', [200, 120]],
	ai: ['Cpu', '#a855f7', [200, 100]],
	note: ['StickyNote', '#facc15', [200, 100]],
	custom: ['Shapes', '#64748b', [200, 100]],
	prompt: ['FileText', '#6366f1', [280, 180]],
	image: ['Image', '#ec4899', [180, 320]],
	video: ['Video', '#06b6d4', [180, 320]],
	audio: ['AudioLines', '#10b981', [280, 130]],
	video_composite: ['Scissors', '#ec4899', [320, 280]],
	publish: [
		'Send',
		'#3b5bff',
		[460, 640],
		{
			targetTags: [],
			title: '',
			content: '',
			tags: [],
			scheduledAt: 0,
			publishAccounts: [],
			extraImages: [],
			extraVideos: [],
			attachedFiles: [],
			payload: null,
			lastRun: null,
		},
	],
	script: ['Scroll', '#f59e0b', [760, 560]],
	asset_library: ['Box', '#f43f5e', [280, 220]],
	ngrid_image: ['LayoutGrid', '#14b8a6', [320, 360]],
	model3d: ['Box', '#a855f7', [320, 320]],
	style: ['Palette', '#ec4899', [320, 300]],
	gen_music: ['Music', '#0ea5e9', [320, 240]],
	uploadAsset: ['UploadCloud', '#0ea5e9', [240, 180]],
	group: ['Group', '#3b82f6', [400, 300]],
}

/** Labels are in the present language. A node keeps the label that it was created with. */
export const BUILTIN_NODE_TYPES: readonly NodeTypeDef[] = BUILTIN_TYPES.map((type) => {
	const [icon, color, [width, height], defaultData] = LOOKS[type]
	return {
		type,
		// A getter, so the text follows a change of language. Spreading the definition, as
		// `createNode` does, reads it once and leaves a plain string in the node.
		get label() {
			return storedLocaleText(`node.type.${type}`)
		},
		get description() {
			return storedLocaleText(`node.type.desc.${type}`)
		},
		icon,
		color,
		size: { width, height },
		...(defaultData && { defaultData }),
	}
})

/** Used for types that aren't registered, such as those of a plugin that was removed. */
export const FALLBACK_NODE_TYPE: Omit<NodeTypeDef, 'type'> = {
	// Spreading the fallback before a definition keeps these values only where the definition has
	// no such field.
	get label() {
		return storedLocaleText('node.type.fallback')
	},
	description: '',
	icon: 'Box',
	color: '#64748b',
	size: { width: 220, height: 140 },
}
