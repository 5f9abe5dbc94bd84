/*
 * Runs `registerRouter` on plain maps, so the tests call the registered handlers directly with a
 * hand-made sender. The first test sends one invoke and one message for each address and counts
 * how often the procedure ran. The second opens a subscription through `subscribePage`, ends it in
 * one of four ways and then looks for leftovers on the subject and on the page's abort signal.
 */
import { getEventListeners } from 'node:events'
import { Subject } from 'rxjs'
import { expect, test, vi } from 'vitest'
import { setDesktop } from '../core/desktop'
import type { Sender, Shell } from '../shell'
import { invokeProcedure, sendProcedure, subscriptionProcedure } from './procedures'
import { createRouterContext, registerRouter } from './router'

const ORIGIN = 'http://app.test'

test.each([
	[`${ORIGIN}/index.html?role=settings#about`, 7, undefined],
	[`${ORIGIN}/kit.html`, 7, 'Sender origin is not trusted'],
	[`${ORIGIN}.evil.test/index.html`, 7, 'Sender origin is not trusted'],
	[`https://evil.test/?${ORIGIN}/index.html`, 7, 'Sender origin is not trusted'],
	[`${ORIGIN}/index.html`, 0, 'Sender window not found'],
])('what %s asks as page %s is refused with %s', async (url, pageId, message) => {
	setDesktop({ origin: ORIGIN } as Shell)
	// A refused message is logged and not thrown, so the expected warnings are silenced here.
	vi.spyOn(console, 'warn').mockImplementation(() => {})
	const act = vi.fn(({ senderId }: { senderId: number }) => senderId)
	const documents: Pick<Shell['documents'], 'invokeHandlers' | 'sendHandlers'> = {
		invokeHandlers: new Map(),
		sendHandlers: new Map(),
	}
	registerRouter({ ask: invokeProcedure(act), tell: sendProcedure(act) }, createRouterContext, documents)
	const sender = { pageId, url } as Sender

	const asked = documents.invokeHandlers.get('ipc:invoke')!(sender, { payload: 'invoke', args: [['ask'], []] })
	if (message) await expect(asked).rejects.toMatchObject({ code: 'SENDER_NOT_TRUSTED', message })
	else expect(await asked).toBe(pageId)
	documents.sendHandlers.get('ipc:message')!(sender, { payload: 'send', args: [['tell'], []] })
	// An accepted sender runs `act` twice, once through each handler. A refused one must reach it
	// through neither.
	expect(act).toHaveBeenCalledTimes(message ? 0 : 2)
})

test.each([
	['the page unsubscribes', ({ tell }) => tell('unsubscribe', 'sub')],
	['the stream completes', ({ news }) => news.complete()],
	['the router stops', ({ stop }) => stop()],
	['the page is gone', ({ page }) => page.abort()],
] as [string, (app: ReturnType<typeof subscribePage>) => void][])(
	'a subscription leaves nothing behind when %s',
	(_, end) => {
		const app = subscribePage()
		expect(app.news.observed).toBe(true)
		end(app)
		expect(app.news.observed).toBe(false)
		// A listener left on the signal would keep the ended subscription in memory for as long as
		// the page lives.
		expect(getEventListeners(app.page.signal, 'abort')).toEqual([])
	},
)

function subscribePage() {
	const [news, page] = [new Subject(), new AbortController()]
	const sendHandlers: Shell['documents']['sendHandlers'] = new Map()
	const tree = { news: subscriptionProcedure(() => news) }
	const stop = registerRouter(tree, () => ({ senderId: 1, gone: page.signal }), {
		invokeHandlers: new Map(),
		sendHandlers,
	})
	// This sender has no `pageId` or `url`, which works because the context maker passed above
	// reads neither.
	const sender = { gone: page.signal } as Sender
	const tell = (payload: string, ...args: unknown[]) => sendHandlers.get('ipc:message')!(sender, { payload, args })
	tell('subscribe', ['news'], 'sub')
	return { news, page, stop, tell }
}
