import type { CanvasNode } from '#shared'
import { addNextStep, extensionRefusal } from '../../canvas/workspace/actions/addNodes'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { Refusal } from '../generation/Refusal'
import { writerOf } from '../models'

const ADVISOR_SYSTEM_PROMPT =
	"You advise on a film pre-production canvas. Answer in two sentences at most, in the user's language, about the " +
	'specific node named. Be concrete; no filler.'

const NEXT_STEP = [/generate next|add next|next step|child node/i, /reference/]
const DESCRIPTION = [/refine desc|improve desc|description/i, /\btags?\b/]

/**
 * Runs the prompt of a node that makes nothing by itself. The prompt can ask for a next step or a new description. All
 * other prompts are answered by a text model.
 */
export async function runFlowPrompt(node: CanvasNode, prompt: string): Promise<string | undefined> {
	const { id, label, type } = node
	const asksFor = (patterns: RegExp[]) => patterns.some((pattern) => pattern.test(prompt))
	if (asksFor(NEXT_STEP)) {
		const refusal = extensionRefusal(node)
		if (refusal) throw new Refusal(refusal)
		addNextStep(node, translateStored('canvas.nextStep.derived', { label }))
		return undefined
	}
	if (asksFor(DESCRIPTION)) {
		const prefix = translateStored('node.overlay.result.descUpdatedPrefix')
		const desc = prefix + label + translateStored('node.overlay.result.descUpdatedSuffix')
		changeNode(id, { description: desc })
		// Removes the asterisks for bold text, because notices don't format their text.
		return translateStored('node.overlay.result.descUpdatedFmt', { desc }).replaceAll('*', '')
	}
	const { text } = await ipcClient.ai.generateText.invoke({
		system: ADVISOR_SYSTEM_PROMPT,
		prompt: translateStored('node.overlay.agentPrompt', { label, type, query: prompt }),
		...writerOf(node),
		reasoning: 'off',
	})
	return `${label}：\n${text}`
}
