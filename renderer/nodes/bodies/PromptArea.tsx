import type { CanvasNode } from '#shared'
import { updateNode } from '../../canvas/store'
import { recordStep } from '../../canvas/workspace/steps'
import { TextArea } from '../../ui'
import { textOf } from '../nodeFields'
import { changePrompt, usePrompts } from '../overlay/promptState'

/** The prompt of the node's next generation: the draft in its prompt bar, or the stored prompt if there is no draft. */
export function usePromptText({ id, data }: CanvasNode): string {
	const draft = usePrompts((prompts) => prompts[id]?.draft)
	return draft?.trim() ? draft : (textOf(data?.prompt) ?? '')
}

/** The prompt field in a node's body. Buttons that send the prompt call `takeDraft` first, which stores the draft. */
export function PromptArea({ node, placeholder }: { node: CanvasNode; placeholder: string }) {
	return (
		<TextArea
			value={usePromptText(node)}
			placeholder={placeholder}
			aria-label={placeholder}
			data-prompt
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
