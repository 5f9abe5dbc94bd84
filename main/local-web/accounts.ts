import { createHash, randomBytes } from 'node:crypto'
import { queueFileTask } from '../core/fileQueue'
import { readJsonFile, replaceJsonFile } from '../core/jsonFile'
import { webAccountsFile } from '../core/paths'

export interface LocalAccount {
	email: string
	name: string
	createdAt: number
}

interface StoredAccount extends LocalAccount {
	/** The token itself is known to the signed-in app alone. */
	tokenHash: string
}

const hashOf = (token: string): string => createHash('sha256').update(token).digest('hex')
const publicPart = ({ email, name, createdAt }: StoredAccount): LocalAccount => ({ email, name, createdAt })

/**
 * The account that signed in last comes first. Throws if the file can't be read, because an empty list would sign the
 * user out.
 */
async function readAccounts(): Promise<StoredAccount[]> {
	const file = await readJsonFile(webAccountsFile)
	if (file.kind === 'corrupt') throw new Error('The accounts on this computer cannot be read')
	return file.kind === 'ok' ? ((file.value as { accounts?: StoredAccount[] }).accounts ?? []) : []
}

export async function lastAccount(): Promise<LocalAccount | undefined> {
	const [account] = await readAccounts().catch(() => [])
	return account && publicPart(account)
}

export async function accountOfToken(token: string): Promise<LocalAccount | undefined> {
	const tokenHash = hashOf(token)
	const account = (await readAccounts()).find((candidate) => candidate.tokenHash === tokenHash)
	return account && publicPart(account)
}

/** Signs the user in. A new email address gets a new account. Earlier tokens of the account are no longer valid. */
export function signInAccount(name: string, email: string): Promise<{ token: string; user: LocalAccount }> {
	return queueFileTask(webAccountsFile, async () => {
		const accounts = await readAccounts().catch(() => [])
		const known = accounts.find((account) => account.email.toLowerCase() === email.toLowerCase())
		const user = { email: known?.email ?? email, name, createdAt: known?.createdAt ?? Date.now() }
		const token = randomBytes(32).toString('base64url')
		const others = accounts.filter((account) => account !== known)
		const stored = { accounts: [{ ...user, tokenHash: hashOf(token) }, ...others] }
		await replaceJsonFile(webAccountsFile, stored)
		return { token, user }
	})
}
