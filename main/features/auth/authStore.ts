import { rm } from 'node:fs/promises'
import type { AccountUser } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { readJsonValue, replaceJsonFile, writeJsonFile } from '../../core/jsonFile'
import { authFile } from '../../core/paths'
import { needsReprotect, protectSecret, unprotectSecret } from '../../core/secrets'
import { type Authorization, isAuthUser } from './account'

interface AuthRecord {
	blob: string
	encrypted: boolean
	user: AccountUser
}

function isAuthRecord(value: unknown): value is AuthRecord {
	const record = value as Partial<AuthRecord> | null
	return typeof record?.blob === 'string' && typeof record.encrypted === 'boolean' && isAuthUser(record.user)
}

/** The stored user can be read without the keychain, because only the token is encrypted. */
export async function readAuthUser(): Promise<AccountUser | null> {
	const record = await readJsonValue(authFile)
	return isAuthRecord(record) ? record.user : null
}

/** `null` if no sign-in is stored, or if its token can't be decrypted because the keychain is locked or gone. */
export async function readAuthRecord(): Promise<Authorization | null> {
	const record = await readJsonValue(authFile)
	if (!isAuthRecord(record)) return null
	try {
		return { token: unprotectSecret(record.blob, record.encrypted), user: record.user }
	} catch {
		return null
	}
}

const toRecord = ({ token, user }: Authorization): AuthRecord => ({ ...protectSecret(token), user })

export const saveAuthRecord = (authorization: Authorization): Promise<void> =>
	writeJsonFile(authFile, toRecord(authorization))

export const deleteAuthRecord = (): Promise<void> => queueFileTask(authFile, () => rm(authFile, { force: true }))

/**
 * Stores what the web service has said about a token. If `user` is `null`, the token is no longer valid, and the stored
 * sign-in is deleted. Returns `false` and changes nothing if the user has signed out or signed in again meanwhile.
 */
export function updateAuthRecord(token: string, user: AccountUser | null): Promise<boolean> {
	return queueFileTask(authFile, async () => {
		const stored = await readAuthRecord()
		if (stored?.token !== token) return false
		if (user) await replaceJsonFile(authFile, toRecord({ token, user }))
		else await rm(authFile, { force: true })
		return true
	})
}

/** Encrypts a token that was stored as plain text, if that is possible now. Returns whether the file has changed. */
export function reprotectAuthRecord(): Promise<boolean> {
	return queueFileTask(authFile, async () => {
		const record = (await readJsonValue(authFile)) as AuthRecord | null
		if (!record || !needsReprotect(record.encrypted === true)) return false
		const secret = protectSecret(unprotectSecret(record.blob, false))
		await replaceJsonFile(authFile, { ...record, ...secret })
		return true
	})
}
