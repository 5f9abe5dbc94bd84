/** The built-in node types, except `frame`. Plugins add types of their own. */
export const BUILTIN_TYPES = [
	'start',
	'end',
	'process',
	'decision',
	'database',
	'ai',
	'note',
	'custom',
	'prompt',
	'image',
	'video',
	'audio',
	'video_composite',
	'publish',
	'script',
	'asset_library',
	'ngrid_image',
	'model3d',
	'style',
	'gen_music',
	'uploadAsset',
	'group',
] as const

export type BuiltinType = (typeof BUILTIN_TYPES)[number]

export const isBuiltinType = (type: string): type is BuiltinType => (BUILTIN_TYPES as readonly string[]).includes(type)
