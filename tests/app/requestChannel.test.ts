/*
 * Talks to the app's request channel from inside a page, below the page's own client. `call` sends
 * an invoke frame through `pageBridge` and turns a result or a rejection into plain data, which
 * the test process can compare. Two tests register their frames for `pagehide` instead, so that
 * these leave while the page closes, and the last one sends frames over a WebSocket it opens
 * itself. What came of them is read from the answers, the log, the exit code and the user data
 * folder.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import { translateReason } from '../../renderer/core/locale'
import { processesOf, startApp } from './startApp'

/** Calls a procedure without the page's own client, and returns its result or its error. */
const call = (page: Page, path: string[], ...values: unknown[]) =>
	page.evaluate(
		async (path, values) => {
			const frame = { payload: 'invoke', args: [path, values] }
			try {
				return { value: await globalThis.pageBridge?.channels.invoke('ipc:invoke', frame) }
			} catch (error) {
				// The spread copies own enumerable fields, and the `message` of an ordinary error
				// is not one of them, so it is read by name. `keys` lists what the channel really
				// attached; it is sorted, so the order of the fields doesn't matter.
				return { ...(error as object), message: (error as Error).message, keys: Object.keys(error as object).sort() }
			}
		},
		path,
		values,
	)

test('a failure reaches the page as a code, a message and a reason to put into words, and nothing more', async () => {
	const page = await (await startApp()).page()
	const refused = {
		...{ name: 'IpcError', code: 'VALIDATION_FAILED', message: 'Invalid request input' },
		reason: { name: 'invalidInput' },
	}
	const keys = ['code', 'name', 'reason']
	// With `keys` in an exact comparison, one more enumerable field on the error, such as a path
	// or a cause, would fail the test.
	expect(await call(page, ['counter', 'set'], 'three')).toEqual({ ...refused, keys })
	expect(await call(page, ['counter', 'set'])).toMatchObject(refused)
	// Plain objects inherit a `constructor`, so a lookup by bare name would find something here.
	// It has to count as an unknown procedure.
	expect(await call(page, ['counter', 'constructor'])).toMatchObject({ code: 'NOT_FOUND' })
	expect(await call(page, ['counter', 'set'], 3)).toEqual({ value: 3 })

	const failed = await call(page, ['providers', 'testConnection'], 'lost')
	const reason = { name: 'providerGone' as const, gaps: { provider: 'lost' } }
	expect(failed).toEqual({ name: 'IpcError', code: 'INTERNAL', message: 'Provider "lost" not found', reason, keys })
	expect(translateReason(reason, 'zh-CN')).toBe('找不到服务商「lost」，它可能已被删除')
})

test('what a page sends while it closes still arrives, in order, and its subscriptions end', async () => {
	const app = await startApp()
	const page = await app.page()
	await page.evaluate(() => {
		const { channels } = globalThis.pageBridge!
		const send = (value: string) =>
			channels.send('ipc:message', { payload: 'send', args: [['logger', 'info'], [value]] })
		addEventListener('pagehide', () => {
			send(`third ${'x'.repeat(3_000_000).length}`)
			send('fourth')
		})
		send('first')
		send('second')
		location.reload()
	})
	await vi.waitFor(() => expect(app.log()).toContain('[INFO] fourth'), 15_000)
	// The pattern keeps one word after the level, so `third 3000000` counts as `third`. Waiting
	// for `fourth` alone would not show whether an earlier message was lost or overtaken.
	expect(app.log().match(/\[INFO\] \w+/g)).toEqual(['[INFO] first', '[INFO] second', '[INFO] third', '[INFO] fourth'])
})

test('a page that needs long for its last save has it carried out before the app ends', async () => {
	const app = await startApp()
	const page = await app.page()
	await page.evaluate(() => {
		const board = { canvasId: 'late', nodes: [], edges: [], layers: [] }
		addEventListener('pagehide', () => {
			// The empty loop blocks the page for a second, so the save is requested late in the
			// closing. The page may be gone before the answer comes, hence the ignored rejection.
			for (const end = Date.now() + 1_000; Date.now() < end; );
			const frame = { payload: 'invoke', args: [['canvas', 'save'], [board]] }
			globalThis.pageBridge!.channels.invoke('ipc:invoke', frame).catch(() => {})
		})
	})
	expect(await app.quit()).toBe(0)
	expect(existsSync(join(app.userData, 'canvas-late.json'))).toBe(true)
})

test('nobody but the app’s own pages gets anything', async () => {
	const app = await startApp()
	const page = await app.page()
	// All users of a computer can read the port in the browser's command line.
	const [, port] = /MAP vellora\.localhost 127\.0\.0\.1:(\d+)/.exec(processesOf(app.userData).join('\n')) ?? []
	const stranger = await fetch(`http://127.0.0.1:${port}/index.html`, { headers: { Host: 'vellora.localhost' } })
	expect(stranger.status).toBe(403)

	// A page of the app's browser that doesn't know the ticket of the bridge.
	const answer = await page.evaluate(
		() =>
			new Promise((resolve) => {
				const socket = new WebSocket('/shell-channel?ticket=guess')
				const values = [{ payload: 'invoke', args: [['counter', 'increment'], []] }]
				socket.onopen = () => {
					// None of these four is a valid frame. The socket has to survive them, because
					// the real request follows on the same one.
					for (const noise of ['no frame', 'null', '{"n":1,"kind":"send"}', new Uint8Array(2)]) socket.send(noise)
					socket.send(JSON.stringify({ n: 1, id: 1, kind: 'invoke', channel: 'ipc:invoke', values }))
				}
				socket.onmessage = (event) => resolve(JSON.parse(event.data).error)
			}),
	)
	expect(answer).toEqual({ name: 'IpcError', code: 'SENDER_NOT_TRUSTED', message: 'Sender window not found' })
	// The refused `increment` must not have been carried out either.
	expect(await call(page, ['counter', 'get'])).toEqual({ value: 0 })
	expect(app.log()).not.toContain('[fatal]')
})
