import { Model3DNodeBody } from '../model3d/Model3DNodeBody'
import { modelFiles } from '../model3d/modelFiles'
import { ModelTools } from '../overlay/toolbar/ModelTools'
import type { NodeKind } from './nodeKind'

export const model3d: NodeKind = {
	id: 'model3d',
	types: ['model3d'],
	canLookLikeImage: false,
	Body: Model3DNodeBody,
	Tools: ModelTools,
	Choices: undefined,
	capability: '3D',
	modelPlaceholder: 'node.overlay.modelPlaceholder.model3d',
	skillModality: '3d',
	promptPlaceholder: 'node.overlay.placeholder.model3d',
	quickPrompts: [],
	references: 'images',
	presets: [],
	defaultResolution: '1080P',
	isShapedByRatio: false,
	files: modelFiles,
	lends: [],
	makes: undefined,
}
