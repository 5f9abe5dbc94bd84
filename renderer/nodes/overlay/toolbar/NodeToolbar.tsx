import { Copy } from 'lucide-react'
import { useRef } from 'react'
import type { CanvasNode } from '#shared'
import { usePlaceAbove } from '../../../canvas/overlays/usePlaceAbove'
import { duplicateNode } from '../../../canvas/workspace/actions/duplicateNodes'
import { IconButton } from '../../../ui'

/** What can be done with a selected node, above it. */
export function NodeToolbar({ node }: { node: CanvasNode }) {
	const toolbar = useRef<HTMLDivElement>(null)
	usePlaceAbove(toolbar, node.id)
	return (
		<div ref={toolbar} role="toolbar" className="node-toolbar surface-floating">
			<IconButton label="Duplicate / Copy Node" onClick={() => duplicateNode(node)}>
				<Copy />
			</IconButton>
		</div>
	)
}
