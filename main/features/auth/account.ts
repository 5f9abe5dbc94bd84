import type { AccountUser } from '#shared'

const MIN_TOKEN_LENGTH = 43

export function isAuthUser(value: unknown): value is AccountUser {
	const user = value as Partial<AccountUser> | null | undefined
	return (
		typeof user?.email === 'string' &&
		typeof user.name === 'string' &&
		(user.createdAt === undefined || typeof user.createdAt === 'number')
	)
}

export interface Authorization {
	token: string
	user: AccountUser
}

/** Reads the web service's answer that the user has approved the sign-in. `undefined` for any other answer. */
export function parseAuthorization(value: unknown): Authorization | undefined {
	const { status, token, user } = (value ?? {}) as Record<string, unknown>
	const valid = status === 'ok' && typeof token === 'string' && token.length >= MIN_TOKEN_LENGTH && isAuthUser(user)
	return valid ? { token, user } : undefined
}
