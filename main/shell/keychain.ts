import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { createRequire } from 'node:module'

export interface Keychain {
	/**
	 * Fetches the key, or creates one. The process isn't blocked while the system asks the user for a password. If the
	 * system has no keyring yet, one is only created without `inBackground`. Never rejects.
	 */
	unlock(options?: { inBackground?: boolean }): Promise<void>
	isAvailable(): boolean
	/** Whether `unlock` still waits for the system, which may be asking for a password. Node.js can't end meanwhile. */
	isAsking(): boolean
	/**
	 * On Linux "secret_service", or "basic_text" without a key. `null` on other systems, which have only one keychain.
	 * "disabled-by-env" if the keychain is disabled.
	 */
	backend(): string | null
	encrypt(text: string): Buffer
	decrypt(bytes: Uint8Array): string
}

export interface KeychainOptions {
	/** Under these two names the system's keychain lists our key. */
	service: string
	account: string
	disabled?: boolean
	/** Called when the key was fetched. */
	onOpened?(): void
}

const CIPHER = 'aes-256-gcm'
const KEY_BYTES = 32
const IV_BYTES = 12
const TAG_BYTES = 16
const ASK_AGAIN_AFTER_MS = 60_000

/** Encrypts texts with a random key that the system's keychain holds. */
export function createKeychain({ service, account, disabled = false, onOpened }: KeychainOptions): Keychain {
	let key: Buffer | undefined
	let failure: unknown = new Error('The keychain has not been opened yet')
	let refusedAt = 0
	let asking: Promise<void> | undefined

	/** Throws if `unlock` hasn't fetched the key. Fetching it here could block the app while the user is asked. */
	const loadedKey = (): Buffer => {
		if (!key) throw failure
		return key
	}
	const askSystem = async (mayMakeKeyring: boolean): Promise<void> => {
		try {
			key = await fetchKey(service, account, mayMakeKeyring)
		} catch (error) {
			failure = error
			refusedAt = Date.now()
			return
		}
		onOpened?.()
	}
	const isAvailable = () => key !== undefined

	return {
		async unlock({ inBackground = false } = {}) {
			if (disabled || key) return
			// After the user has closed the password prompt, background work doesn't show it again for a minute.
			if (inBackground && Date.now() - refusedAt < ASK_AGAIN_AFTER_MS) return
			asking ??= askSystem(!inBackground).finally(() => {
				asking = undefined
			})
			await asking
		},
		isAvailable,
		isAsking: () => asking !== undefined,
		backend() {
			if (disabled) return 'disabled-by-env'
			if (process.platform !== 'linux') return null
			return isAvailable() ? 'secret_service' : 'basic_text'
		},
		encrypt(text) {
			const iv = randomBytes(IV_BYTES)
			const cipher = createCipheriv(CIPHER, loadedKey(), iv)
			const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
			return Buffer.concat([iv, cipher.getAuthTag(), body])
		},
		decrypt(bytes) {
			const decipher = createDecipheriv(CIPHER, loadedKey(), bytes.subarray(0, IV_BYTES), { authTagLength: TAG_BYTES })
			decipher.setAuthTag(bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES))
			const body = decipher.update(bytes.subarray(IV_BYTES + TAG_BYTES))
			return Buffer.concat([body, decipher.final()]).toString('utf8')
		},
	}
}

// The store is fixed, because Linux might otherwise use the kernel's keyring, which forgets everything at the next
// boot.
const STORE = { linux: { store: 'secret-service' } } as const

/** Loads the native module, which a disabled keychain never needs. */
const keyring = () => createRequire(import.meta.url)('@napi-rs/keyring') as typeof import('@napi-rs/keyring')

async function fetchKey(service: string, account: string, mayMakeKeyring: boolean): Promise<Buffer> {
	const { AsyncEntry } = keyring()
	const entry = new AsyncEntry(service, account, STORE)
	// Throws if the user closes the password prompt. A new key must not replace the stored one then, because everything
	// encrypted so far would become unreadable.
	const stored = await entry.getPassword()
	if (stored) return Buffer.from(stored, 'base64')
	const key = randomBytes(KEY_BYTES)
	const text = key.toString('base64')
	try {
		await entry.setPassword(text)
	} catch (error) {
		if (!mayMakeKeyring || !lacksKeyring(error)) throw error
		// The first argument names a keyring, which the system creates. From then on, `entry` finds the key in it.
		await AsyncEntry.withTarget(service, service, account, STORE).setPassword(text)
	}
	return key
}

/** Whether the system has no keyring yet. The error's code doesn't tell, as a closed password prompt has the same. */
const lacksKeyring = (error: unknown): boolean => String(error).includes('no result found')
