import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { createRequire } from 'node:module'

export interface Keychain {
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
	let failure: { error: unknown; at: number } | undefined

	const loadKey = (): Buffer => {
		if (disabled) throw new Error('The keychain is switched off')
		if (key) return key
		// Each question may open the system's password prompt: someone who closed it isn't asked again at once.
		if (failure && Date.now() - failure.at < ASK_AGAIN_AFTER_MS) throw failure.error
		try {
			key = readOrCreateKey(service, account)
			failure = undefined
			return key
		} catch (error) {
			failure = { error, at: Date.now() }
			throw error
		}
	}
	const isAvailable = (): boolean => {
		try {
			return loadKey().length === KEY_BYTES
		} catch {
			return false
		}
	}

	return {
		isAvailable,
		backend() {
			if (disabled) return 'disabled-by-env'
			if (process.platform !== 'linux') return null
			return isAvailable() ? 'secret_service' : 'basic_text'
		},
		encrypt(text) {
			const iv = randomBytes(IV_BYTES)
			const cipher = createCipheriv(CIPHER, loadKey(), iv)
			const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
			return Buffer.concat([iv, cipher.getAuthTag(), body])
		},
		decrypt(bytes) {
			const decipher = createDecipheriv(CIPHER, loadKey(), bytes.subarray(0, IV_BYTES), { authTagLength: TAG_BYTES })
			decipher.setAuthTag(bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES))
			const body = decipher.update(bytes.subarray(IV_BYTES + TAG_BYTES))
			return Buffer.concat([body, decipher.final()]).toString('utf8')
		},
	}
}

function readOrCreateKey(service: string, account: string): Buffer {
	// Loaded when first needed: no start has to wait for it.
	const { Entry } = createRequire(import.meta.url)('@napi-rs/keyring') as typeof import('@napi-rs/keyring')
	// Without the pin, Linux may fall back to the kernel's keyring, which forgets everything at the next boot.
	const entry = new Entry(service, account, { linux: { store: 'secret-service' } })
	const stored = entry.getPassword()
	if (stored) return Buffer.from(stored, 'base64')
	const key = randomBytes(KEY_BYTES)
	entry.setPassword(key.toString('base64'))
	return key
}
