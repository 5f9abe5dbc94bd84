/*
 * Lets the user type straight into a text node on the canvas. `NodeTextArea` writes the text to
 * the store, and this component adds the selection, the hint and the way out: leaving the field
 * ends the mode "input".
 */
import { type CanvasNode, nodeDisplayName } from '#shared'
import { nodeById, setSelectedNodeIds, updateNode, useView } from '../../canvas/store'
import { useLocale } from '../../core/locale'
import { KeepEvents } from '../bodies/KeepEvents'
import { NodeTextArea } from './NodeTextArea'
import { afterTyping, textNodeMode } from './nodeText'

export function TypedText({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const isAtWork = useView((view) => view.workingNodeIds?.has(node.id) === true)
	const hint = textNodeMode(node) === 'ai_gen' ? 'textBody.placeholder' : 'textBody.markdownHint'
	const leave = () => {
		// Read afresh, because typing has changed the node since some renders. A node in the mode
		// "ai_gen" keeps its mode.
		const latest = nodeById(node.id)
		if (latest && textNodeMode(latest) === 'input') updateNode(node.id, afterTyping(latest))
	}
	return (
		<KeepEvents className="h-full">
			<NodeTextArea
				node={node}
				data-text-node-id={node.id}
				aria-label={nodeDisplayName(node)}
				placeholder={t(isAtWork ? 'canvas.generating' : hint)}
				onFocus={() => setSelectedNodeIds([node.id])}
				onLeave={leave}
				onKeyDown={({ key, ctrlKey, metaKey, nativeEvent, currentTarget }) => {
					// During composition, Enter and Escape belong to the input method and must not
					// close the field.
					if (nativeEvent.isComposing) return
					// Leaving by key takes the same path as a click elsewhere: the blur runs
					// `leave` and then records the undo step.
					if (key === 'Escape' || (key === 'Enter' && (ctrlKey || metaKey))) currentTarget.blur()
				}}
				className="size-full resize-none bg-transparent outline-none"
			/>
		</KeepEvents>
	)
}
