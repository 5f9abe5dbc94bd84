import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { createRequire } from 'node:module'

export interface Keychain {
	/** Fetches the key without holding up the process while the system asks for a password. Never fails. */
	unlock(): Promise<void>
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
			const entry = new (keyring().Entry)(service, account, STORE)
			key = keyFrom(entry.getPassword(), (text) => entry.setPassword(text))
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
		async unlock() {
			if (disabled) return
			try {
				const entry = new (keyring().AsyncEntry)(service, account, STORE)
				const stored = await entry.getPassword()
				if (stored) key = keyFrom(stored, () => {})
			} catch (error) {
				failure = { error, at: Date.now() }
			}
		},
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

// Without the pin, Linux may fall back to the kernel's keyring, which forgets everything at the next boot.
const STORE = { linux: { store: 'secret-service' } } as const

/** Loaded when first needed: no start has to wait for it. */
const keyring = () => createRequire(import.meta.url)('@napi-rs/keyring') as typeof import('@napi-rs/keyring')

function keyFrom(stored: string | null, store: (text: string) => void): Buffer {
	if (stored) return Buffer.from(stored, 'base64')
	const key = randomBytes(KEY_BYTES)
	store(key.toString('base64'))
	return key
}
