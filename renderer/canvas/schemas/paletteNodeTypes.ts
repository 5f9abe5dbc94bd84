/** The entries of the add-node palette and the type of node that each makes. */
export const PALETTE_NODE_TYPES = {
	text: 'prompt',
	image: 'image',
	video: 'video',
	audio: 'audio',
	music: 'gen_music',
	model3d: 'model3d',
	script: 'script',
	ngrid_image: 'ngrid_image',
	video_composite: 'video_composite',
	publish: 'publish',
	asset_library: 'asset_library',
	upload: 'uploadAsset',
	history: 'database',
	group: 'group',
} as const

export type PaletteKind = keyof typeof PALETTE_NODE_TYPES
