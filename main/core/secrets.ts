import { Failure, reason } from '#shared'

/** What the desktop shell offers to encrypt texts with. */
export interface SecretKeychain {
	/** Fetches the key, for which the system may ask the user for a password. No other method does. Never rejects. */
	unlock(options?: { inBackground?: boolean }): Promise<void>
	isAvailable(): boolean
	backend(): string | null
	encrypt(text: string): Buffer
	decrypt(bytes: Uint8Array): string
}

export interface ProtectedSecret {
	/** Base64 of the encrypted bytes, or of the plain text where no keychain was at hand. */
	blob: string
	encrypted: boolean
}

export interface SecretsStatus {
	/** Will new secrets be encrypted? */
	encrypted: boolean
	backend: string | null
}

let keychain: SecretKeychain | undefined

/** Call it at start, before the first secret is read. */
export function setKeychain(systemKeychain: SecretKeychain | undefined): void {
	keychain = systemKeychain
}

/** Call this before a secret is read or stored. If the keychain is locked, the system may ask the user to unlock it. */
export const unlockSecrets = async (options?: { inBackground?: boolean }): Promise<void> => keychain?.unlock(options)

export function secretsStatus(): SecretsStatus {
	const backend = process.platform === 'linux' ? answerOr(null, () => keychain?.backend() ?? null) : null
	const available = answerOr(false, () => keychain?.isAvailable() ?? false)
	return { encrypted: available && backend !== 'basic_text', backend }
}

export function protectSecret(secret: string): ProtectedSecret {
	const encrypted = secretsStatus().encrypted
	const bytes = encrypted ? theKeychain().encrypt(secret) : Buffer.from(secret, 'utf8')
	return { blob: bytes.toString('base64'), encrypted }
}

/** Throws when the keychain is locked or gone, or holds another key by now. */
export function unprotectSecret(blob: string, encrypted: boolean): string {
	const bytes = Buffer.from(blob, 'base64')
	if (!encrypted) return bytes.toString('utf8')
	try {
		return theKeychain().decrypt(bytes)
	} catch (cause) {
		throw new Failure(reason('secretLocked'), { cause })
	}
}

/** Whether this record was stored as plain text although it could be encrypted now. */
export const needsReprotect = (encrypted: boolean): boolean => !encrypted && secretsStatus().encrypted

function theKeychain(): SecretKeychain {
	if (!keychain) throw new Error('No system keychain')
	return keychain
}

function answerOr<T>(fallback: T, ask: () => T): T {
	try {
		return ask()
	} catch {
		return fallback
	}
}
