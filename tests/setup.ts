import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, vi } from 'vitest'

// Each test file has its own folder for user data. It must be set before the code under test is loaded.
const userData = mkdtempSync(join(tmpdir(), 'vellora-test-'))
process.env.VELLORA_USER_DATA = userData
// A file may still be written in the background. Only the asynchronous `rm` tries again then.
afterAll(() => rm(userData, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }))

// jsdom has no ResizeObserver. Elements never change their size there, so this one does nothing.
if ('document' in globalThis) {
	globalThis.ResizeObserver = class {
		observe() {}
		unobserve() {}
		disconnect() {}
	}
}

// Long enough for a busy computer.
const WAIT_MS = 15_000
const { waitFor } = vi
vi.waitFor = (callback, options = WAIT_MS) => waitFor(callback, options)
if ('document' in globalThis) {
	const { configure } = await import('@testing-library/react')
	configure({ asyncUtilTimeout: WAIT_MS })
}
