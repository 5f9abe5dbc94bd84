import type { Page } from 'puppeteer-core'

/** What tests do in a page of the app as people would, and what they ask of the main process through it. */

export const press = (page: Page, name: string, role = 'button') =>
	page.locator(`::-p-aria([name="${name}"][role="${role}"])`).click()

export const sees = (page: Page, text: string) => page.locator(`::-p-text(${text})`).setTimeout(15_000).wait()

/** Until then a press may miss: the view goes to what was just made, or looked for. */
export const viewRests = (page: Page) =>
	page.evaluate(async () => {
		const node = document.querySelector('[data-node-id]')!
		const placeOf = () => JSON.stringify(node.getBoundingClientRect())
		for (let place = ''; place !== placeOf(); await new Promise((resolve) => setTimeout(resolve, 400)))
			place = placeOf()
	})

/** The window goes with the press itself: no more can be sent to it. */
export const closeByEscape = (window: Page) => window.keyboard.down('Escape')

/** Calls a procedure, such as "jobs.get". */
export const call = <Result>(page: Page, path: string, ...values: unknown[]) =>
	page.evaluate(
		(path, values) => globalThis.pageBridge!.channels.invoke('ipc:invoke', { payload: 'invoke', args: [path, values] }),
		path.split('.'),
		values,
	) as Promise<Result>

/** Writes a prompt for a node and sends it; gives what its bar has promised. */
export async function orderFor(page: Page, nodeId: string, prompt: string): Promise<string> {
	await page.locator(`[data-node-id="${nodeId}"]`).click()
	await page.waitForSelector('.prompt-bar textarea')
	await page.keyboard.press('Enter')
	await page.waitForSelector('.prompt-bar textarea:focus')
	await page.keyboard.type(prompt)
	const promised = await page.$eval('.prompt-bar', (bar) => bar.textContent ?? '')
	await page.keyboard.press('Enter')
	await page.waitForSelector('.prompt-bar textarea', { hidden: true })
	return promised
}
