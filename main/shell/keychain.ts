import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { createRequire } from 'node:module'
import type { AsyncEntry } from '@napi-rs/keyring'

export interface Keychain {
	/** Fetches the key, or makes one, while the process goes on: the system may ask for a password. Never fails. */
	unlock(options?: { inBackground?: boolean }): Promise<void>
	isAvailable(): boolean
	/** What guards the key; null where the system has only one keychain. */
	backend(): string | null
	encrypt(text: string): Buffer
	decrypt(bytes: Uint8Array): string
}

export interface KeychainOptions {
	/** Under these two names the system's keychain lists our key. */
	service: string
	account: string
	disabled?: boolean
}

const CIPHER = 'aes-256-gcm'
const KEY_BYTES = 32
const IV_BYTES = 12
const TAG_BYTES = 16
const ASK_AGAIN_AFTER_MS = 60_000

/** Encrypts texts with a random key that the system's keychain holds. */
export function createKeychain({ service, account, disabled = false }: KeychainOptions): Keychain {
	let key: Buffer | undefined
	let failure: unknown = new Error('The keychain has not been opened yet')
	let refusedAt = 0
	let asking: Promise<void> | undefined

	/** The system holds up whoever asks it until people have typed their password, so only `unlock` does. */
	const loadedKey = (): Buffer => {
		if (!key) throw failure
		return key
	}
	const askSystem = async (): Promise<void> => {
		try {
			key = await fetchKey(new (keyring().AsyncEntry)(service, account, STORE))
		} catch (error) {
			failure = error
			refusedAt = Date.now()
		}
	}
	const isAvailable = () => key !== undefined

	return {
		async unlock({ inBackground = false } = {}) {
			if (disabled || key) return
			// Someone who has closed the system's password prompt sees it again at once only when they ask for something.
			if (inBackground && Date.now() - refusedAt < ASK_AGAIN_AFTER_MS) return
			asking ??= askSystem().finally(() => {
				asking = undefined
			})
			await asking
		},
		isAvailable,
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

// Without the pin, Linux may fall back to the kernel's keyring, which forgets everything at the next boot.
const STORE = { linux: { store: 'secret-service' } } as const

/** Loaded when first needed: no start has to wait for it. */
const keyring = () => createRequire(import.meta.url)('@napi-rs/keyring') as typeof import('@napi-rs/keyring')

async function fetchKey(entry: AsyncEntry): Promise<Buffer> {
	const stored = await entry.getPassword()
	if (stored) return Buffer.from(stored, 'base64')
	const key = randomBytes(KEY_BYTES)
	await entry.setPassword(key.toString('base64'))
	return key
}
