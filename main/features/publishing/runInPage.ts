import { newUuid } from '#shared'
import type { WebPage } from '../../shell'
import { inParentheses } from './adapterSource'
import type { AdapterPayload } from './payload'

/**
 * Runs in the page. The adapter's function can call `ask` before it publishes. `ask` resolves when the app calls
 * `answer`.
 */
const makeQuestion = () => {
	let tell = () => {}
	let answer = () => {}
	const asked = new Promise<void>((resolve) => {
		tell = resolve
	})
	const answered = new Promise<void>((resolve) => {
		answer = resolve
	})
	const ask = () => {
		tell()
		return answered
	}
	return { asked, ask, answer }
}

/** An error that the adapter's function itself has thrown. */
export class PageFunctionError extends Error {
	override readonly name = 'PageFunctionError'
}

interface PageWork {
	fnSource: string
	payload: AdapterPayload
	timeoutMs: number
	/** Called when the adapter's function is about to publish. The function waits until this resolves. */
	beforePublish(): Promise<void>
}

/**
 * Has the adapter's function fill in the page. Throws a `PageFunctionError` if the function fails, and another error if
 * the page is left, for example.
 */
export async function runInPage(page: Pick<WebPage, 'run'>, work: PageWork): Promise<void> {
	const { fnSource, payload, timeoutMs, beforePublish } = work
	const question = `(globalThis.ask_${newUuid().replaceAll('-', '')} ??= (${makeQuestion})())`
	const script = `(async () => {
	try {
		await ${inParentheses(fnSource)}(${JSON.stringify(payload)}, () => ${question}.ask())
		return {}
	} catch (error) {
		return { error: error instanceof Error ? error.message : String(error) }
	}
})()`
	const done = page.run<{ error?: string }>(script, timeoutMs)
	const asked = page.run(`${question}.asked`, timeoutMs)
	const allowed = asked.then(beforePublish).then(() => page.run(`${question}.answer()`, timeoutMs))
	// If `beforePublish` rejects, `done` stays pending. If the function never asks, `allowed` stays pending.
	const { error } = await Promise.race([done, allowed.then(() => done)])
	if (error !== undefined) throw new PageFunctionError(error)
}
