import { type ComponentType, useRef } from 'react'
import type { CanvasNode } from '#shared'
import { usePlaceAbove } from '../../../canvas/overlays/usePlaceAbove'
import { mediaKindOfType } from '../../../canvas/registry/nodeRegistry'
import { FlowTools } from './FlowTools'
import { ImageTools, VideoTools } from './MediaTools'
import { TextTools } from './TextTools'

type Tools = ComponentType<{ node: CanvasNode }>

const TOOLS_OF_KIND: Record<string, Tools | undefined> = { text: TextTools, image: ImageTools, video: VideoTools }
const TOOLS_OF_TYPE: Record<string, Tools | undefined> = { ngrid_image: ImageTools }

/** What can be done with a selected node, above it. */
export function NodeToolbar({ node }: { node: CanvasNode }) {
	const place = useRef<HTMLDivElement>(null)
	usePlaceAbove(place, node.id)
	const Tools = TOOLS_OF_TYPE[node.type] ?? TOOLS_OF_KIND[mediaKindOfType(node.type) ?? ''] ?? FlowTools
	return (
		<div ref={place} className="above-node">
			<div role="toolbar" className="node-toolbar surface-floating">
				<Tools node={node} />
			</div>
		</div>
	)
}
