import type { BuiltinType } from '#shared'
import type { NodeTypeDef } from '../../contributions/nodeTypeDef'
import { storedLocaleText } from '../../core/locale'

const define = (
	type: BuiltinType,
	icon: string,
	color: string,
	[width, height]: [width: number, height: number],
	defaultData?: NodeTypeDef['defaultData'],
): NodeTypeDef => ({
	type,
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
})

/** Labels are in the language of the moment; nodes keep the one that they were made with. */
export const BUILTIN_NODE_TYPES: readonly NodeTypeDef[] = [
	define('start', 'Play', '#10b981', [180, 80]),
	define('end', 'Flag', '#ef4444', [180, 80]),
	define('process', 'Box', '#3b82f6', [200, 100]),
	define('decision', 'Diamond', '#f59e0b', [200, 120]),
	define('database', 'Database', '#0ea5e9', [200, 120]),
	define('ai', 'Cpu', '#a855f7', [200, 100]),
	define('note', 'StickyNote', '#facc15', [200, 100]),
	define('custom', 'Shapes', '#64748b', [200, 100]),
	define('prompt', 'FileText', '#6366f1', [280, 180]),
	define('image', 'Image', '#ec4899', [180, 320]),
	define('video', 'Video', '#06b6d4', [180, 320]),
	define('audio', 'AudioLines', '#10b981', [280, 130]),
	define('video_composite', 'Scissors', '#ec4899', [320, 280]),
	define('publish', 'Send', '#3b5bff', [460, 640], {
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
	}),
	define('script', 'Scroll', '#f59e0b', [760, 560]),
	define('asset_library', 'Box', '#f43f5e', [280, 220]),
	define('ngrid_image', 'LayoutGrid', '#14b8a6', [320, 360]),
	define('model3d', 'Box', '#a855f7', [320, 320]),
	define('style', 'Palette', '#ec4899', [320, 300]),
	define('gen_music', 'Music', '#0ea5e9', [320, 240]),
	define('uploadAsset', 'UploadCloud', '#0ea5e9', [240, 180]),
	define('group', 'Group', '#3b82f6', [400, 300]),
]

/** Stands in for types that nothing registered, such as those of a plugin that is gone. */
export const FALLBACK_NODE_TYPE: Omit<NodeTypeDef, 'type'> = {
	get label() {
		return storedLocaleText('node.type.fallback')
	},
	description: '',
	icon: 'Box',
	color: '#64748b',
	size: { width: 220, height: 140 },
}
