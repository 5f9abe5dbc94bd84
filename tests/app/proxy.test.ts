import { setTimeout as sleep } from 'node:timers/promises'
import tls from 'node:tls'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { call } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { chatCompletions } from './vendors/chatCompletions'
import { openAiImages } from './vendors/openai'
import { CERTIFICATE, startProxy } from './vendors/startProxy'
import { startVendor } from './vendors/startVendor'

/** The browser must not call its maker. Its last such call used to come after 11 seconds. */
const QUIET_MS = 13_000

test('behind a proxy pictures come through it, models on this computer answer, and nobody else is called', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(openAiImages({ apiKey }), chatCompletions({ apiKey: '' }))
	onTestFinished(vendor.close)
	const proxy = await startProxy({
		login: 'mei:p@ss word',
		sites: { 'pictures.example': vendor.url, 'plain.example': vendor.url },
	})
	onTestFinished(proxy.close)
	const userData = newUserData()
	settleUser(userData)
	const address = `http://mei:p%40ss%20word@${proxy.host}`
	// The system trusts the certificate. The app can ask the system from Node.js 22.19 on.
	const trusting = 'setDefaultCACertificates' in tls ? 'SSL_CERT_FILE' : 'NODE_EXTRA_CA_CERTS'
	const env = { http_proxy: address, HTTPS_PROXY: address, [trusting]: CERTIFICATE }
	const startedAt = performance.now()
	const { app, page } = await openCanvas(userData, env)

	const paint = async (apiHost: string) => {
		await call(page, 'providers.upsert', { id: 'o', type: 'openai', apiKey, apiHost })
		const { jobId } = await call<{ jobId: string }>(page, 'jobs.enqueue', {
			type: 'image_gen',
			prompt: 'a cat',
			providerId: 'o',
		})
		return await vi.waitFor(async () => {
			const job = await call<JobRecord>(page, 'jobs.get', jobId)
			expect(job.finishedAt).toBeDefined()
			return job
		}, 15_000)
	}
	expect(await paint('https://pictures.example/v1')).toMatchObject({ status: 'completed' })
	expect(await paint('http://plain.example/v1')).toMatchObject({ status: 'completed' })
	expect(await paint('https://forbidden.example/v1')).toMatchObject({
		status: 'failed',
		error: expect.stringContaining(`The proxy ${proxy.host} refused the connection (HTTP 403)`),
	})

	await call(page, 'providers.upsert', {
		id: 'l',
		type: 'ollama',
		apiHost: vendor.url.replace('127.0.0.1', 'localhost'),
	})
	const question = { providerId: 'l', model: 'llama', prompt: 'Hello' }
	expect(await call(page, 'ai.generateText', question)).toMatchObject({ text: 'You said: Hello' })

	// Imports don't use the proxy, because they have to check the address that they connect to.
	await expect(call(page, 'assets.importFromUrl', { url: 'http://plain.example/cat.png' })).rejects.toThrow('下载失败')

	await sleep(startedAt + QUIET_MS - performance.now())
	expect([...new Set(proxy.hosts)]).toEqual(['pictures.example', 'plain.example', 'forbidden.example'])
	expect(app.log()).not.toMatch(/p%40ss|p@ss/)
})
