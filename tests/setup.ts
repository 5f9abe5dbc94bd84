import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, vi } from 'vitest'

// Each test file gets user data of its own, set before anything asks for a path.
const userData = mkdtempSync(join(tmpdir(), 'vellora-test-'))
process.env.VELLORA_USER_DATA = userData
// Something may still be written in the background; only this `rm` looks again for what has come since.
afterAll(() => rm(userData, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }))

// jsdom draws nothing, so nothing there ever changes its size.
if ('document' in globalThis) {
	globalThis.ResizeObserver = class {
		observe() {}
		unobserve() {}
		disconnect() {}
	}
}

// Generous, as all times are: a busy machine is no fault.
const WAIT_MS = 15_000
const { waitFor } = vi
vi.waitFor = (callback, options = WAIT_MS) => waitFor(callback, options)
if ('document' in globalThis) {
	const { configure } = await import('@testing-library/react')
	configure({ asyncUtilTimeout: WAIT_MS })
}
