import { memo } from 'react'
import type { NodeOverlayProps } from '../../canvas/registry/nodeUi'
import { useCanvas } from '../../canvas/store'
import { NodeToolbar } from './toolbar/NodeToolbar'

/** The types whose nodes get the bars when selected. */
export const TYPES_WITH_BARS = [
	'prompt',
	'note',
	'image',
	'video',
	'ngrid_image',
	'asset_library',
	'start',
	'end',
	'process',
	'decision',
	'database',
	'ai',
	'custom',
]

/** The floating bars of the one selected node. They follow the view by themselves, so only the node draws them anew. */
export const NodeBars = memo(
	function NodeBars({ node }: Pick<NodeOverlayProps, 'node'>) {
		const isPanTool = useCanvas((canvas) => canvas.toolMode === 'pan')
		return isPanTool ? null : <NodeToolbar node={node} />
	},
	(before, now) => before.node === now.node,
)
