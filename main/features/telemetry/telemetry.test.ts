/*
 * Checks what really leaves the machine, by pointing both the funnel events and the error reports
 * at a local HTTP server that records each request. Consent is set through the store or by writing
 * the state file directly, and the tests then compare return values with what the server received.
 */
import { rmSync, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { telemetryFile } from '../../core/paths'
import { reportDesktopError, reportMainError } from './errorReport'
import type { FunnelEvent } from './funnelEvent'
import { reportFunnelEvent } from './reportFunnel'
import { readTelemetryState, setTelemetryConsent } from './store'

// The same server stands in for the web service and for the service for crash reports.
let server: Server
/**
 * The code the server answers with; a test changes it to play a failing service.
 */
let status = 200
let received: { path?: string; body: string }[] = []

beforeAll(async () => {
	server = createServer(async (request, response) => {
		received.push({ path: request.url, body: await text(request) })
		response.writeHead(status).end()
	})
	// Port 0 lets the system pick a free port, so the addresses below can be built only once the
	// server listens.
	await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
	const host = `127.0.0.1:${(server.address() as AddressInfo).port}`
	vi.stubEnv('VELLORA_WEB_URL', `http://${host}`)
	// `public` is the key and `7` the project, which `parseDsn` turns into the path
	// `/api/7/envelope/`.
	vi.stubEnv('SENTRY_DSN', `http://public@${host}/7`)
})
afterAll(() => server.close())
beforeEach(() => {
	received = []
	status = 200
	// Without the file, consent reads as `null`, so each test has to give it itself.
	rmSync(telemetryFile, { force: true })
	vi.spyOn(console, 'error').mockImplementation(() => {})
})

const opened: FunnelEvent = { family: 'app_opened', name: 'launch/linux' }
const crash = { kind: 'uncaughtException', message: 'cannot read /home/anna/board.json' }

// The string "true" is not a boolean, so it reads as unanswered, just like a missing file.
test.each([
	['never asked', undefined],
	['refused', '{"consented":false,"deviceId":"d"}'],
	['an answer that is no yes', '{"consented":"true","deviceId":"d"}'],
	['a damaged file', '{"consented":true'],
])('nothing leaves: %s', async (_name, stored) => {
	if (stored) writeFileSync(telemetryFile, stored)
	expect(await reportFunnelEvent(opened)).toBe(false)
	expect(await reportDesktopError(crash)).toBe('dropped')
	reportMainError(new Error('boom'), 'window.create')
	// `reportMainError` returns nothing to wait for, so a stray request gets 50 ms to show up.
	await new Promise((later) => setTimeout(later, 50))
	expect(received).toEqual([])
})

test('with consent an error leaves scrubbed, and one with a key does not', async () => {
	await setTelemetryConsent(true)
	expect(await reportDesktopError({ kind: 'page', message: 'refused: Bearer abcdefgh12' })).toBe('dropped')
	expect(await reportDesktopError(crash)).toBe('sent')
	// 'sent' means handed over: `captureToSentry` doesn't wait for the request, so the test polls
	// for its arrival.
	await vi.waitFor(() => expect(received).toHaveLength(1))
	expect(received[0]?.path).toBe('/api/7/envelope/')
	// The body is three JSON lines: envelope header, item header and, at index 2, the event.
	const event = JSON.parse(received[0]?.body.split('\n')[2] ?? '')
	expect(event).toMatchObject({
		level: 'error',
		message: 'uncaughtException: cannot read ~',
		tags: { kind: 'uncaughtException', release: expect.stringMatching(/^vellora-desktop@.+\+stable$/) },
	})
})

test('a one-time event counts only when it was delivered', async () => {
	const { deviceId } = await setTelemetryConsent(true)
	const first: FunnelEvent = { family: 'app_first_open', name: 'launch/linux', once: true, utmSource: ' Newsletter ' }
	status = 500
	// A 500 leaves the event unmarked, so the second call sends again. The third finds the mark
	// and returns false without a request, hence two requests in total.
	expect(await reportFunnelEvent(first, '1.2.3')).toBe(false)
	status = 200
	expect(await reportFunnelEvent(first, '1.2.3')).toBe(true)
	expect(await reportFunnelEvent(first, '1.2.3')).toBe(false)
	expect(received).toHaveLength(2)
	// Compared as text, so the order of the fields counts too; `once` stays behind and the source
	// arrives trimmed and in lower case.
	expect(received[1]).toEqual({
		path: '/api/telemetry',
		body: JSON.stringify({
			family: 'app_first_open',
			name: 'launch/linux',
			utm_source: 'newsletter',
			deviceId,
			appVersion: '1.2.3',
		}),
	})
	expect(await readTelemetryState()).toEqual({ consented: true, deviceId, sent: { app_first_open: true } })
})

// `toString` exists on every plain object, so it would pass a check that also looked at inherited
// names. A source of 33 characters is left out, but its event still goes.
test.each([
	[{ family: 'first_generation', name: 'complete', variant: 'video' }, true],
	[{ family: 'first_generation', name: 'complete', variant: '3d' }, false],
	[{ family: 'desktop_signup_prompt_shown', name: 'prompt', variant: 'signin' }, false],
	[{ family: 'app_opened', name: 'a b' }, false],
	[{ family: 'app_opened', name: 'a'.repeat(81) }, false],
	[{ family: 'toString', name: 'a' }, false],
	[{ family: 'app_opened', name: 'a', utmSource: 'x'.repeat(33) }, true],
])('%j may leave: %s', async (event, allowed) => {
	await setTelemetryConsent(true)
	expect(await reportFunnelEvent(event as FunnelEvent)).toBe(allowed)
	expect(received).toHaveLength(allowed ? 1 : 0)
})
