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

/** Who is signed in stands readable beside the token. */
export async function readAuthUser(): Promise<AccountUser | null> {
	const record = await readJsonValue(authFile)
	return isAuthRecord(record) ? record.user : null
}

/** Null also when the keychain that encrypted the token is locked or gone: people then unlock it, or sign in again. */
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
 * Applies what the web service said about a token: a newer user, or null for "no longer valid". False when people
 * have signed out or signed in anew meanwhile; the answer then concerns nobody.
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

/** Encrypts a token that was stored in the open; true when it did. */
export function reprotectAuthRecord(): Promise<boolean> {
	return queueFileTask(authFile, async () => {
		const record = (await readJsonValue(authFile)) as AuthRecord | null
		if (!record || !needsReprotect(record.encrypted === true)) return false
		const secret = protectSecret(unprotectSecret(record.blob, false))
		await replaceJsonFile(authFile, { ...record, ...secret })
		return true
	})
}
