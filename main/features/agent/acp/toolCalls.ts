import type { AgentEvent } from '#shared'
import { ownToolOf } from './ownTools'

/** What an agent reports about a tool call. Later reports may leave out what hasn't changed. */
export interface ToolCallUpdate {
	toolCallId?: unknown
	title?: string | null
	kind?: string | null
	status?: string | null
	locations?: { path?: unknown }[] | null
	content?: { type?: string; path?: unknown }[] | null
}

export interface ToolCall {
	id: string
	title?: string
	kind?: string
	status: 'pending' | 'done' | 'failed'
	/** The files that the call reads or changes. */
	paths: string[]
}

const OUTCOMES: Record<string, ToolCall['status'] | undefined> = {
	completed: 'done',
	success: 'done',
	failed: 'failed',
	error: 'failed',
	cancelled: 'failed',
}

/** The tool calls of a session. Each combines all reports about it. */
export class ToolCalls {
	readonly #calls = new Map<string, ToolCall>()

	take(update: ToolCallUpdate): ToolCall {
		const id = typeof update.toolCallId === 'string' ? update.toolCallId : 'tool'
		const known = this.#calls.get(id)
		const paths = pathsOf(update)
		const call: ToolCall = {
			id,
			title: update.title || known?.title,
			kind: update.kind || known?.kind,
			status: update.status ? (OUTCOMES[update.status] ?? 'pending') : (known?.status ?? 'pending'),
			paths: paths.length > 0 ? paths : (known?.paths ?? []),
		}
		this.#calls.set(id, call)
		return call
	}

	/** Marks all running calls as failed, and returns them. */
	failRunning(): ToolCall[] {
		const running = [...this.#calls.values()].filter(({ status }) => status === 'pending')
		for (const call of running) call.status = 'failed'
		return running
	}
}

const pathsOf = ({ locations, content }: ToolCallUpdate): string[] => {
	const changed = (content ?? []).filter(({ type }) => type === 'diff')
	const paths = [...(locations ?? []), ...changed].map(({ path }) => path)
	return paths.filter((path) => typeof path === 'string')
}

export const toolCallEvent = (call: ToolCall): AgentEvent => ({
	type: 'tool_call',
	id: call.id,
	title: ownToolOf(call)?.name.replaceAll('_', ' ') ?? call.title ?? nameOfKind(call.kind),
	status: call.status,
})

const nameOfKind = (kind = 'tool'): string => (kind.startsWith('tool_call') ? 'tool' : kind)
