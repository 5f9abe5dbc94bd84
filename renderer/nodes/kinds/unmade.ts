import type { NodeKind } from './nodeKind'

/** Kinds whose nodes can lie on a board, but neither show nor make anything yet. */
const UNMADE = {
	canLookLikeImage: false,
	Body: undefined,
	Tools: undefined,
	Choices: undefined,
	promptPlaceholder: 'node.overlay.placeholder.media',
	quickPrompts: [],
	references: undefined,
	presets: [],
	defaultResolution: '1080P',
	isShapedByRatio: false,
	size: undefined,
	files: undefined,
	lends: [],
	makes: undefined,
} satisfies Partial<NodeKind>

export const model3d: NodeKind = {
	...UNMADE,
	id: 'model3d',
	types: ['model3d'],
	capability: '3D',
	modelPlaceholder: 'node.overlay.modelPlaceholder.model3d',
	skillModality: '3d',
	promptPlaceholder: 'node.overlay.placeholder.model3d',
	references: 'images',
}
