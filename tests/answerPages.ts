import { vi } from 'vitest'
import type { Push } from '#shared'
import { mainQueryClient } from '../renderer/core/answers'
import type { IpcClient } from '../renderer/core/ipcClient'
import type { PageBridge, PushListener } from '../renderer/core/pageBridge'

/** The procedures of `ipcClient`, each as a function that gets the input and returns the answer. */
type Answers<Client> = {
	[Name in keyof Client]?: Client[Name] extends { invoke(...input: infer Input): Promise<infer Result> }
		? (...input: Input) => Result | Promise<Result>
		: Answers<Client[Name]>
}

interface Frame {
	args: [path: string[], input: unknown[]]
}

/**
 * Replaces the main process in tests of pages: `answerPages({ canvas: { load: () => board } })`. The answers have the
 * types of the real procedures, so a test doesn't compile if a procedure has changed.
 */
export function answerPages(answers: Answers<IpcClient>) {
	const given = [answers]
	const asked: string[] = []
	const listeners = new Map<string, Set<PushListener>>()
	/** The running subscriptions by the names of their procedures. */
	const subscriptions = new Map<string, unknown>()

	const hear = (frame: unknown) => {
		const [path, input] = (frame as Frame).args
		asked.push(path.join('.'))
		return { path, input }
	}
	const on = (event: string, listener: PushListener) =>
		void listeners.set(event, (listeners.get(event) ?? new Set()).add(listener))
	const off = (event: string, listener: PushListener) => void listeners.get(event)?.delete(listener)
	const bridge: PageBridge = {
		channels: {
			on,
			off,
			addListener: on,
			removeListener: off,
			send(_channel, frame) {
				const { payload } = frame as { payload: string }
				if (payload === 'unsubscribe') return
				const { path, input } = hear(frame)
				if (payload === 'subscribe') subscriptions.set(path.join('.'), input)
			},
			sendSync: () => undefined,
			async invoke(_channel, frame) {
				const { path, input } = hear(frame)
				const answer = given.map((tree) => procedureAt(tree, path)).findLast((found) => found !== undefined)
				if (!answer) throw new Error(`This test has no answer to "${path.join('.')}"`)
				return structuredClone(await answer(...structuredClone(input)))
			},
		},
		fileUtils: { getPathForFile: async () => '', readableUrl: (url) => url },
	}
	vi.stubGlobal('pageBridge', bridge)
	// The answers of earlier tests are forgotten.
	mainQueryClient.clear()

	return {
		/** The names of all procedures that were called, in order. */
		asked,
		/** Adds answers, which replace earlier ones for the same procedures. */
		answer: (newer: Answers<IpcClient>) => void given.push(newer),
		push(...[event, payload]: Push): void {
			for (const listener of [...(listeners.get(event) ?? [])]) listener({}, payload)
		},
		/** Sends a value to the page that has subscribed to this procedure. */
		publish(name: string, value: unknown): void {
			const frame = { payload: 'subscription', args: [subscriptions.get(name), value] }
			for (const listener of [...(listeners.get('ipc:message') ?? [])]) listener({}, frame)
		},
	}
}

function procedureAt(answers: object, path: string[]): ((...input: unknown[]) => unknown) | undefined {
	let found: unknown = answers
	for (const name of path) found = (found as Record<string, unknown> | undefined)?.[name]
	return found as ReturnType<typeof procedureAt>
}
