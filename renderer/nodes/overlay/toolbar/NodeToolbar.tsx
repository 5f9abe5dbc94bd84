/*
 * Draws the floating bar of one node: first the tools of the node's kind, if it has any, then the
 * contributed ones. `usePlaceAbove` works on the outer element, so the ref has to stay there.
 */
import { useRef } from 'react'
import { type CanvasNode, nodeDisplayName } from '#shared'
import { usePlaceAbove } from '../../../canvas/overlays/usePlaceAbove'
import { ContributedTools } from '../../defined/ContributedTools'
import { kindOfType } from '../../kinds/nodeKinds'

/** What can be done with a selected node, above it. */
export function NodeToolbar({ node }: { node: CanvasNode }) {
	const place = useRef<HTMLDivElement>(null)
	usePlaceAbove(place, node.id)
	const { Tools } = kindOfType(node.type)
	return (
		<div ref={place} className="above-node">
			<div role="toolbar" aria-label={nodeDisplayName(node)} className="node-toolbar surface-floating">
				{Tools && <Tools node={node} />}
				<ContributedTools node={node} />
			</div>
		</div>
	)
}
