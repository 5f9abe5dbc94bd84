import { type CanvasNode, errorText } from '#shared'
import { ipcClient } from '../../app/ipcClient'
import { translateStored } from '../../app/locale'
import type { SettingsTabId } from '../../app/windows/openSettings'
import { nodeById, useView } from '../../canvas/store'
import { focus } from '../../canvas/view/camera'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { Refusal } from '../generation/Refusal'
import { isRunning, startRun } from '../generation/runs'
import { parseModelKey } from '../models'
import { skillsPayload } from '../nodeFields'
import { runFlowPrompt } from './flowPrompt'
import { kindOfNode, type NodeKindId } from './nodeKinds'
import { changePrompt, type Notice, usePrompts } from './promptState'

interface Sending {
	/** An answer that belongs beside the prompt. Without one the work shows in the node, and the bars go. */
	send(node: CanvasNode, prompt: string): Promise<string | undefined>
	failure: FailureKey
}
type FailureKey = `node.overlay.error.${'text' | 'image' | 'video'}GenFailed`

const startGeneration = (kind: 'image' | 'video') => async (node: CanvasNode, prompt: string) => {
	await startRun(node.id, kind, {
		prompt,
		description: translateStored(`node.overlay.commandDesc.${kind}`, { query: prompt }),
	})
	return undefined
}

/** What sending a prompt does to each kind of node. */
const SENDINGS: Partial<Record<NodeKindId, Sending>> = {
	text: { send: writeText, failure: 'node.overlay.error.textGenFailed' },
	image: { send: startGeneration('image'), failure: 'node.overlay.error.imageGenFailed' },
	video: { send: startGeneration('video'), failure: 'node.overlay.error.videoGenFailed' },
	flow: { send: runFlowPrompt, failure: 'node.overlay.error.textGenFailed' },
}

const sendingOf = (node: CanvasNode): Sending | undefined =>
	SENDINGS[node.data?.mode === 'ai_gen' ? 'text' : kindOfNode(node).id]

export async function sendPrompt(nodeId: string, written: string): Promise<void> {
	const prompt = written.trim()
	const node = nodeById(nodeId)
	const sending = node && sendingOf(node)
	if (!prompt || !sending || isRunning(node) || usePrompts.getState()[nodeId]?.isSending) return

	changePrompt(nodeId, { draft: '', isSending: true, notice: undefined })
	markWorking(nodeId, true)
	try {
		const answer = await sending.send(node, prompt)
		changePrompt(nodeId, answer ? { notice: { text: withoutMark(answer) } } : { draft: undefined })
		if (!answer && useView.getState().focusedNodeId === nodeId) focus(undefined)
	} catch (error) {
		// What was written meanwhile stays too.
		const draft = [written, usePrompts.getState()[nodeId]?.draft].filter(Boolean).join('\n')
		changePrompt(nodeId, { draft, notice: failureNotice(error, sending.failure) })
	} finally {
		changePrompt(nodeId, { isSending: false })
		markWorking(nodeId, false)
	}
}

async function writeText(node: CanvasNode, prompt: string): Promise<string | undefined> {
	const { providerId, modelId } = parseModelKey(node.data?.genModelKey) ?? {}
	const { text, model } = await ipcClient.ai.generateText.invoke({
		prompt,
		...(providerId && { providerId, model: modelId }),
		...skillsPayload(node),
		reasoning: 'off',
	})
	const now = nodeById(node.id)
	// Another canvas is open by now: the text waits beside the node's prompt.
	if (!now) return text
	const height = now.data?.userSized ? now.height : 200
	changeNode(node.id, { description: text, height, data: { ...now.data, text, model, mode: 'display' } })
	return undefined
}

/** The canvas shows a node at work. */
function markWorking(nodeId: string, isWorking: boolean): void {
	useView.setState(({ workingNodeIds }) => {
		const ids = new Set(workingNodeIds)
		if (isWorking) ids.add(nodeId)
		else ids.delete(nodeId)
		return { workingNodeIds: ids }
	})
}

function failureNotice(thrown: unknown, failure: FailureKey): Notice {
	const error = errorText(thrown)
	if (thrown instanceof Refusal) return { text: error, isError: true }
	// The sentence around the reason has a full stop of its own.
	const text = translateStored(failure, { error: error.replace(/[.。]$/, '') })
	return { text: withoutMark(text), isError: true, tab: tabForError(error) }
}

/** What no key can mend is a matter of which model serves the task. */
const tabForError = (error: string): SettingsTabId => (isRouteError(error) ? 'model_router' : 'ai_providers')
const isRouteError = (error: string) => /no route\/model for task|does not support text generation/i.test(error)

/** Some texts begin with a picture of their mood; a notice has its own. */
export function withoutMark(text: string): string {
	const rest = text.replace(/^(?:[⚠💡✨🔊🎬📝📍🎨🎯]\uFE0F?|\uFE0F)\s*(?:⚠\uFE0F?)?\s*/u, '').trim()
	return rest || text
}

const TRANSLATE_SYSTEM_PROMPT =
	"Translate the user's text-to-image/video prompt into English. Reply with the translation ONLY — no quotes, no " +
	'commentary, no preamble. Keep every @-mention token (e.g. @image1, @video2) exactly as written. If the text is ' +
	'already English, return it unchanged.'

/** The text in English; nothing when that failed, with the reason beside the prompt. */
export async function translatePrompt(nodeId: string, written: string): Promise<string | undefined> {
	changePrompt(nodeId, { isTranslating: true, notice: undefined })
	try {
		const request = { system: TRANSLATE_SYSTEM_PROMPT, prompt: written, reasoning: 'off' as const }
		const { text } = await ipcClient.ai.generateText.invoke(request)
		return text.trim() || undefined
	} catch (thrown) {
		const error = errorText(thrown)
		const notice: Notice =
			isRouteError(error) || /no provider configured/i.test(error)
				? { text: translateStored('node.overlay.translate.routeRequired'), tab: 'model_router' }
				: { text: translateStored('node.overlay.translate.failedPrefix') + error }
		changePrompt(nodeId, { notice: { ...notice, isError: true } })
		return undefined
	} finally {
		changePrompt(nodeId, { isTranslating: false })
	}
}
