import { newUuid } from '#shared'
import type { WebPage } from '../../shell'
import { inParentheses } from './adapterSource'
import type { AdapterPayload } from './payload'

/** Runs in the page. */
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

/** What the adapter's function itself has said. */
export class PageFunctionError extends Error {
	override readonly name = 'PageFunctionError'
}

interface PageWork {
	fnSource: string
	payload: AdapterPayload
	timeoutMs: number
	/** The function calls it right before it has the platform publish, and waits. */
	beforePublish(): Promise<void>
}

/** Has the adapter's function fill in the page. Fails with the function's own message, or when the page leaves it. */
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
	// Whichever ends first: the function may never ask, and who was not allowed to go on would wait for ever.
	const { error } = await Promise.race([done, allowed.then(() => done)])
	if (error !== undefined) throw new PageFunctionError(error)
}
