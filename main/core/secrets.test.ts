/*
 * Hands fake keychains to `setKeychain` and checks what `secretsStatus` makes of them, and that a
 * secret comes back unchanged whether it was encrypted or not. The keychain is a variable of the
 * module and outlives a test, so it is emptied after each one, and the stubbed `process` is taken
 * back.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { needsReprotect, protectSecret, secretsStatus, setKeychain, unprotectSecret } from './secrets'

const keychain = (backend: string | null, available = true) => ({
	unlock: async () => {},
	isAvailable: () => available,
	backend: () => backend,
	encrypt: (text: string) => Buffer.from(`locked:${text}`),
	decrypt: (bytes: Uint8Array) => Buffer.from(bytes).toString('utf8').slice('locked:'.length),
})

afterEach(() => {
	setKeychain(undefined)
	vi.unstubAllGlobals()
})

test.each([
	['a real keychain', keychain('secret_service'), true],
	['no keychain', undefined, false],
	['a Linux backend without a keychain behind it', keychain('basic_text'), false],
	['a keychain that is switched off', keychain('disabled-by-env', false), false],
])('secrets survive with %s', (_name, system, encrypted) => {
	// The backend is only asked for on Linux. On another system `basic_text` would go unnoticed
	// and count as encrypted.
	vi.stubGlobal('process', { ...process, platform: 'linux' })
	setKeychain(system)
	expect(secretsStatus().encrypted).toBe(encrypted)
	for (const secret of ['', 'schlüssel 钥匙']) {
		const stored = protectSecret(secret)
		expect(stored.encrypted).toBe(encrypted)
		expect(unprotectSecret(stored.blob, stored.encrypted)).toBe(secret)
	}
	expect([needsReprotect(false), needsReprotect(true)]).toEqual([encrypted, false])
})

test('a keychain that fails to answer counts as none', () => {
	const broken = () => {
		throw new Error('no bus')
	}
	// Outside Linux `backend` isn't called at all, so the result is `null` there too.
	setKeychain({ ...keychain(null), isAvailable: broken, backend: broken })
	expect(secretsStatus()).toEqual({ encrypted: false, backend: null })
})
