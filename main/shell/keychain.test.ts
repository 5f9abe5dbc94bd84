/*
 * Tests the keychain against an imitation of the system's keyring, whose state lives in the shared
 * `system` object. The tests change that object between calls to play a locked keyring, a
 * dismissed prompt or a missing keyring, and `beforeEach` resets it. A second keychain made in the
 * same test stands for a later start of the app.
 */
import { createRequire } from 'node:module'
import { beforeEach, expect, test, vi } from 'vitest'
import { createKeychain } from './keychain'

/** A stand-in for the system's keyring. `boxes` counts the dialogs that ask for its password. */
const system = { hasKeyring: true, isOpen: true, typesPassword: true, stored: null as string | null, boxes: 0 }

function askForPassword(): void {
	if (system.isOpen) return
	system.boxes++
	if (!system.typesPassword) throw new Error('Secret Service: unlock prompt was dismissed')
	system.isOpen = true
}

class AsyncEntry {
	static withTarget = () => new AsyncEntry(true)
	constructor(private readonly makesKeyring: unknown) {}
	async getPassword() {
		// With nothing stored, reading opens no prompt, even if the keyring is locked.
		if (system.stored) askForPassword()
		return system.stored
	}
	async setPassword(key: string) {
		if (!system.hasKeyring) {
			// The constructor's first argument may be any value, so only the exact `true` from
			// `withTarget` lets a keyring be made.
			if (this.makesKeyring !== true) throw new Error('Secret Service: no result found')
			// A new keyring starts locked, so its password is asked for. If that is dismissed, the
			// throw comes before anything is stored and `hasKeyring` stays false.
			system.isOpen = false
		}
		askForPassword()
		Object.assign(system, { hasKeyring: true, stored: key })
	}
}

const { cache, resolve } = createRequire(import.meta.url)
// Only a `require` that runs after this line gets the imitation.
cache[resolve('@napi-rs/keyring')] = { loaded: true, exports: { AsyncEntry } } as NodeJS.Module

const onOpened = vi.fn()
/** Each start of the app makes a new keychain. */
const newKeychain = () => createKeychain({ service: 'Test', account: 'secrets', onOpened })

beforeEach(() => {
	Object.assign(system, { hasKeyring: true, isOpen: true, typesPassword: true, stored: null, boxes: 0 })
	onOpened.mockClear()
})

test('who closes the password prompt is asked again for what they do, and reads all that was encrypted before', async () => {
	const first = newKeychain()
	await first.unlock()
	const secret = first.encrypt('schlüssel 钥匙')

	Object.assign(system, { isOpen: false, typesPassword: false })
	const later = newKeychain()
	await later.unlock({ inBackground: true })
	await later.unlock({ inBackground: true })
	expect(later.isAvailable()).toBe(false)
	expect(() => later.decrypt(secret)).toThrow('dismissed')
	// Two background tries, but one dialog: after a dismissal, the background doesn't ask again.
	// The plain `unlock` below does.
	expect(system.boxes).toBe(1)
	system.typesPassword = true
	await later.unlock()
	expect(later.decrypt(secret)).toBe('schlüssel 钥匙')
	expect(onOpened).toHaveBeenCalledTimes(2)
})

test('where there is no keyring, the system makes one once people have something to keep', async () => {
	system.hasKeyring = false
	const keychain = newKeychain()
	await keychain.unlock({ inBackground: true })
	// The background try neither makes a keyring nor shows a dialog.
	expect([keychain.isAvailable(), system.boxes]).toEqual([false, 0])

	system.typesPassword = false
	await keychain.unlock()
	expect([keychain.isAvailable(), system.stored]).toEqual([false, null])
	system.typesPassword = true
	await keychain.unlock()
	const secret = keychain.encrypt('key')
	// This keychain has no key in memory, so decrypting proves that the stored one was used.
	const later = newKeychain()
	await later.unlock({ inBackground: true })
	expect(later.decrypt(secret)).toBe('key')
})
