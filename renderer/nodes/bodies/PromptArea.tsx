import type { CanvasNode } from '#shared'
import { updateNode } from '../../canvas/store'
import { recordStep } from '../../canvas/workspace/steps'
import { TextArea } from '../../ui'
import { textOf } from '../nodeFields'

/** The prompt of a node that takes it in its body. */
export const PromptArea = ({ node, placeholder }: { node: CanvasNode; placeholder: string }) => (
	<TextArea
		value={textOf(node.data?.prompt) ?? ''}
		placeholder={placeholder}
		aria-label={placeholder}
		onChange={(event) => updateNode(node.id, { data: { ...node.data, prompt: event.target.value } })}
		// One undo step for all that was typed.
		onBlur={recordStep}
		className="min-h-0 flex-1 resize-none"
	/>
)
