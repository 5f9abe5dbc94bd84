import type { Page } from 'puppeteer-core'

/** What tests do in a page of the app as people would, and what they ask of the main process through it. */

export const press = (page: Page, name: string, role = 'button') =>
	page.locator(`::-p-aria([name="${name}"][role="${role}"])`).click()

export const sees = (page: Page, text: string) => page.locator(`::-p-text(${text})`).setTimeout(15_000).wait()

/** Calls a procedure, such as "jobs.get". */
export const call = <Result>(page: Page, path: string, ...values: unknown[]) =>
	page.evaluate(
		(path, values) => globalThis.pageBridge!.channels.invoke('ipc:invoke', { payload: 'invoke', args: [path, values] }),
		path.split('.'),
		values,
	) as Promise<Result>
