import { type ConnectionTestResult, testProviderConnection } from './remoteModels'
import { noteRefusal, resolveCredentials } from './store'

/** The newest of each provider, as long as it is under way. */
const trials = new Map<string, Promise<ConnectionTestResult>>()

/** Asks the vendor whether it takes the key that is stored now, and remembers what it says. */
export function tryKeyOf(providerId: string): Promise<ConnectionTestResult> {
	const trial = ask(providerId).finally(() => {
		if (trials.get(providerId) === trial) trials.delete(providerId)
	})
	trials.set(providerId, trial)
	return trial

	async function ask(id: string): Promise<ConnectionTestResult> {
		const result = await testProviderConnection(await resolveCredentials(id))
		// About another key that has come meanwhile it says nothing.
		const isNewest = trials.get(id) === trial
		if (isNewest && (result.ok || result.keyRefusal !== undefined)) await noteRefusal(id, result.keyRefusal)
		return result
	}
}

/** The same, for who only wants to know: a key that is being tried isn't tried twice. */
export const testConnection = (providerId: string): Promise<ConnectionTestResult> =>
	trials.get(providerId) ?? tryKeyOf(providerId)

const onTheirWay = new Set<Promise<unknown>>()

/** Tries a key as soon as it is stored. */
export function tryOnceStored(storing: Promise<{ id: string }>): void {
	const tried = storing.then(({ id }) => tryKeyOf(id)).catch(() => {})
	onTheirWay.add(tried)
	void tried.then(() => onTheirWay.delete(tried))
}

/** Waits until the vendors of all keys that were typed so far have answered. */
export const keysTried = async (): Promise<void> => void (await Promise.all(onTheirWay))
