import type { Page } from 'puppeteer-core'

/** Steps that many tests share: what users do in a page, and calls to the main process. */

export const press = (page: Page, name: string, role = 'button') =>
	page.locator(`::-p-aria([name="${name}"][role="${role}"])`).click()

export const sees = (page: Page, text: string) => page.locator(`::-p-text(${text})`).setTimeout(15_000).wait()

/** Waits until the canvas has stopped moving to a node. Earlier clicks could miss their target. */
export const viewRests = (page: Page) =>
	page.evaluate(async () => {
		const node = document.querySelector('[data-node-id]')!
		const placeOf = () => JSON.stringify(node.getBoundingClientRect())
		for (let place = ''; place !== placeOf(); await new Promise((resolve) => setTimeout(resolve, 400)))
			place = placeOf()
	})

/** Only presses the key, because the window closes before the key could be released. */
export const closeByEscape = (window: Page) => window.keyboard.down('Escape')

/** Calls a procedure, such as `jobs.get`. */
export const call = <Result>(page: Page, path: string, ...values: unknown[]) =>
	page.evaluate(
		(path, values) => globalThis.pageBridge!.channels.invoke('ipc:invoke', { payload: 'invoke', args: [path, values] }),
		path.split('.'),
		values,
	) as Promise<Result>

/** Writes a prompt for a node and sends it. Returns the text of the prompt bar, with its price. */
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
