/** What a later poll must know of an order. The task's id holds it all, because the app may be restarted meanwhile. */
export interface SiteTask<Known> {
	accountId: string
	/** A conversation's id, or the address of a page. */
	place: string
	/** What the adapter has to remember of the page, such as earlier films, so that they aren't taken for a result. */
	known: Known
}

const SEPARATOR = '::'

export const toTaskId = <Known>({ accountId, place, known }: SiteTask<Known>): string =>
	[accountId, place, JSON.stringify(known)].join(SEPARATOR)

/**
 * Reads an id that `toTaskId` made. Ids of earlier releases lack `known`; those without a separator only hold the
 * `place`, at the provider's first account.
 */
export function readTaskId<Known extends object>(taskId: string, providerId: string): SiteTask<Partial<Known>> {
	const [first = '', ...rest] = taskId.split(SEPARATOR)
	if (rest.length === 0) return { accountId: providerId, place: first, known: {} }
	const known = rest.length > 1 && rest.at(-1)!.startsWith('{') ? JSON.parse(rest.pop()!) : {}
	return { accountId: first, place: rest.join(SEPARATOR), known }
}
