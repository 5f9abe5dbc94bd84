import { create } from 'zustand'
import {
	appendUserMessage,
	errorText,
	findLastUserMessageIndex,
	isReason,
	type PromptAttachment,
	reasonText,
} from '#shared'
import { knownAgentClis } from '../core/agents/agentClis'
import { ipcClient } from '../core/ipcClient'
import { addToChat, changeChat } from './chat'
import { listSessions } from './listSessions'
import { type AgentState, isBusy, nextEntryId, useAgent } from './useAgent'

const MAX_TITLE_LENGTH = 60
const MAX_LENGTH = 100_000
const COMMAND = /^\/([a-z0-9][a-z0-9-]*)(?:\s+([\s\S]*))?$/

interface Draft {
	text: string
	attachments: readonly PromptAttachment[]
}

/** The message that the user is writing. It is kept when the panel is closed. */
export const useDraft = create<Draft>()(() => ({ text: '', attachments: [] }))

export const isEmpty = ({ text, attachments }: Draft): boolean => text.trim() === '' && attachments.length === 0

/** The last message to an agent. */
let sent: { sessionId: string; draft: Draft } | undefined

/** Sends the draft. If it is refused, it comes back into the field. */
export async function sendDraft(): Promise<void> {
	const draft = useDraft.getState()
	const agent = useAgent.getState()
	const { session } = agent
	if (!session || !agent.isRead || agent.pending || isBusy(agent) || isEmpty(draft)) return
	const text = draft.text.trim()
	if (text.length > MAX_LENGTH) {
		addToChat({ type: 'error', message: reasonText('messageTooLong', { limit: MAX_LENGTH, count: text.length }) })
		return
	}
	sent = { sessionId: session.id, draft }
	const messageId = nextEntryId()
	const names = draft.attachments.map(({ name, mimeType }) => ({ name, mimeType }))
	useDraft.setState({ text: '', attachments: [] })
	changeChat((entries) => appendUserMessage(entries, text, () => messageId, names))
	useAgent.setState({ status: 'thinking' })
	try {
		const attachments = [...draft.attachments]
		await ipcClient.agent.prompt.invoke({ sessionId: session.id, text: expandCommand(text, agent), attachments })
	} catch (error) {
		// If the session has ended meanwhile, `takeBackUnheard` has restored the draft already.
		if (sent?.draft === draft) {
			takeBack(draft)
			sent = undefined
		}
		if (useAgent.getState().session?.id !== session.id) return
		const message = errorText(error)
		changeChat((entries) => entries.filter(({ id }) => id !== messageId))
		addToChat({ type: 'error', message })
		// A busy agent tells by an event when it is done.
		if (!isReason(error, 'agentBusy')) useAgent.setState({ status: 'idle' })
		return
	}
	await retitle(text || (names[0]?.name ?? ''), agent)
}

const takeBack = ({ text, attachments }: Draft): void =>
	useDraft.setState((newer) => ({
		text: [text, newer.text].filter(Boolean).join('\n'),
		attachments: [...attachments, ...newer.attachments],
	}))

/**
 * Restores the last message as a draft if its session has ended and nothing but errors has followed. An agent that
 * isn't signed in, for example, tells so only after a message.
 */
export function takeBackUnheard(sessionId: string): void {
	const { entries } = useAgent.getState()
	const answer = entries.slice(findLastUserMessageIndex(entries) + 1)
	if (sent?.sessionId === sessionId && answer.every(({ kind }) => kind === 'error')) takeBack(sent.draft)
	sent = undefined
}

/** Replaces a command like "/name" with the text of that recipe (`SKILL.md`), unless the agent reads recipes itself. */
function expandCommand(text: string, { session, cliSkills }: AgentState): string {
	const cli = knownAgentClis().find(({ id }) => id === session?.cliId)
	const [, name, rest = ''] = COMMAND.exec(text) ?? []
	const body = !cli?.supportsSlashSkills && cliSkills.find((skill) => skill.name === name)?.body
	return body ? [body, rest.trim()].filter(Boolean).join('\n\n') : text
}

/** Names a session after the first message since its canvas was opened. */
async function retitle(said: string, { canvasId, activeEntryId: entryId, titledEntryIds }: AgentState): Promise<void> {
	if (!canvasId || !entryId || titledEntryIds.includes(entryId)) return
	useAgent.setState({ titledEntryIds: [...titledEntryIds, entryId] })
	const title = said.length > MAX_TITLE_LENGTH ? `${said.slice(0, MAX_TITLE_LENGTH)}…` : said
	try {
		await ipcClient.agent.renameSession.invoke({ canvasId, entryId, title })
		const sessionEntries = await listSessions(canvasId)
		if (useAgent.getState().canvasId === canvasId) useAgent.setState({ sessionEntries })
	} catch {
		// The list goes on showing the old name.
	}
}
