import { AssetLibraryBody } from '../bodies/AssetLibraryBody'
import { NGridNodeBody } from '../bodies/NGridNodeBody'
import { runFlowPrompt } from '../overlay/flowPrompt'
import { FlowTools } from '../overlay/toolbar/FlowTools'
import { ImageTools } from '../overlay/toolbar/MediaTools'
import type { NodeKind } from './nodeKind'

/** Nodes of a flow chart. Types that belong to no other kind count as this one too. */
export const flow: NodeKind = {
	id: 'flow',
	types: ['start', 'end', 'process', 'decision', 'database', 'ai', 'custom'],
	canLookLikeImage: true,
	Body: undefined,
	Tools: FlowTools,
	Choices: undefined,
	capability: 'Text',
	modelPlaceholder: 'node.overlay.modelPlaceholder.default',
	skillModality: undefined,
	promptPlaceholder: 'node.overlay.placeholder.flow',
	quickPrompts: [],
	presets: [],
	isShapedByRatio: false,
	size: undefined,
	files: undefined,
	makes: { answer: runFlowPrompt, failure: 'node.overlay.error.textGenFailed' },
}

export const library: NodeKind = {
	...flow,
	id: 'library',
	types: ['asset_library'],
	Body: AssetLibraryBody,
}

/** Makes one picture from those that are wired into it, with the controls in its body. */
export const composer: NodeKind = {
	...flow,
	id: 'composer',
	types: ['ngrid_image'],
	Body: NGridNodeBody,
	Tools: ImageTools,
	skillModality: 'image',
	promptPlaceholder: 'node.overlay.placeholder.media',
}
