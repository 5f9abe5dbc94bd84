/** The first account of a provider has the provider's own id, the later ones "<id>#2" and so on. */
export const accountIdFor = (providerId: string, earlier: number): string =>
	earlier === 0 ? providerId : `${providerId}#${earlier + 1}`

export function accountNumber(accountId: string): number {
	const [, number = '1'] = /#(\d+)/.exec(accountId) ?? []
	return Math.max(1, Number(number))
}

export const isAccountOf = (providerId: string, accountId: string): boolean =>
	accountId === providerId || accountId.startsWith(`${providerId}#`)
