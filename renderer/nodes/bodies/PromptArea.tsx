import type { CanvasNode } from '#shared'
import { updateNode } from '../../canvas/store'
import { recordStep } from '../../canvas/workspace/steps'
import { TextArea } from '../../ui'
import { textOf } from '../nodeFields'
import { changePrompt, usePrompts } from '../overlay/promptState'

/** What the node will be asked for: the same text as in its prompt bar. */
export function usePromptText({ id, data }: CanvasNode): string {
	const draft = usePrompts((prompts) => prompts[id]?.draft)
	return draft?.trim() ? draft : (textOf(data?.prompt) ?? '')
}

/** The prompt of a node that takes it in its body. Its buttons begin with `takeDraft`. */
export function PromptArea({ node, placeholder }: { node: CanvasNode; placeholder: string }) {
	return (
		<TextArea
			value={usePromptText(node)}
			placeholder={placeholder}
			aria-label={placeholder}
			onChange={(event) => {
				changePrompt(node.id, { draft: undefined })
				updateNode(node.id, { data: { ...node.data, prompt: event.target.value } })
			}}
			// One undo step for all that was typed.
			onBlur={recordStep}
			className="min-h-0 flex-1 resize-none"
		/>
	)
}
