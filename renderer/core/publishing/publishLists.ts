import { create } from 'zustand'
import type { PublishAccount, PublishAdapterEntry, PublishEvent, PublishTag } from '#shared'
import { ipcClient } from '../ipcClient'

interface PublishLists {
	accounts: PublishAccount[]
	adapters: PublishAdapterEntry[]
	tags: PublishTag[]
	/** Why an account's last sign-in check failed, by account id. `undefined` if it didn't, or if that isn't known. */
	checkErrors: Record<string, string | undefined>
	isKnown: boolean
}

/** The user's publishing accounts, their tags, and the adapters for the platforms. */
export const usePublishLists = create<PublishLists>(() => ({
	accounts: [],
	adapters: [],
	tags: [],
	checkErrors: {},
	isKnown: false,
}))

let lastLoad = 0

export async function loadPublishLists(): Promise<void> {
	const load = ++lastLoad
	const { accounts, adapters, tags } = ipcClient.publish
	const lists = await Promise.all([accounts.list.invoke(), adapters.invoke(), tags.list.invoke()])
	if (load !== lastLoad) return
	usePublishLists.setState({ accounts: lists[0], adapters: lists[1], tags: lists[2], isKnown: true })
}

/** Keeps the lists up to date until the returned function is called. */
export function followPublishLists(): () => void {
	// If the lists can't be read, they stay as they were.
	const load = () => void loadPublishLists().catch(() => {})
	load()
	return ipcClient.publish.events.subscribe((event: PublishEvent) => {
		if (event.type === 'account:verified') {
			const { accountId, error } = event
			usePublishLists.setState(({ checkErrors }) => ({ checkErrors: { ...checkErrors, [accountId]: error } }))
		}
		if (event.type === 'accounts:changed') load()
	})
}
