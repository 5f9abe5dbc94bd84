import type { PluginMeta, PluginNodeDefinition } from '#shared'

/** Some of the built-in node types, described in the same way as those of a plugin. */
export const corePlugin: { meta: PluginMeta; nodes: PluginNodeDefinition[] } = {
	meta: {
		id: 'core',
		name: 'Vellora Core',
		version: '1.0.0',
		builtin: true,
		description: 'Built-in AI node types (image / video / audio / music).',
	},
	nodes: [
		{ type: 'image', label: 'Image', icon: 'Image', modality: 'image', connectsTo: ['video', 'note'] },
		{
			type: 'video',
			label: 'Video',
			icon: 'Video',
			modality: 'video',
			connectsTo: ['audio', 'video_composite', 'note'],
		},
		{ type: 'audio', label: 'Audio', icon: 'Music', modality: 'audio', connectsTo: ['video_composite'] },
		{ type: 'video_composite', label: 'Composite', icon: 'Layers', connectsTo: ['video'] },
	],
}
