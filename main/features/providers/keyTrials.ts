import { type ConnectionTestResult, testProviderConnection } from './remoteModels'
import { noteRefusal, resolveCredentials } from './store'

/** The newest test of each provider's key, while it is running. */
const trials = new Map<string, Promise<ConnectionTestResult>>()

/** Asks the vendor whether it takes the key that is stored now. */
function tryKeyOf(providerId: string): Promise<ConnectionTestResult> {
	const trial = ask(providerId).finally(() => {
		if (trials.get(providerId) === trial) trials.delete(providerId)
	})
	trials.set(providerId, trial)
	return trial

	async function ask(id: string): Promise<ConnectionTestResult> {
		const result = await testProviderConnection(await resolveCredentials(id))
		// If a newer test was started meanwhile, this answer isn't stored, because it may be about an older key.
		const isNewest = trials.get(id) === trial
		if (isNewest && (result.ok || result.keyRefusal !== undefined)) await noteRefusal(id, result.keyRefusal)
		return result
	}
}

/** As `tryKeyOf`, but if a test of this provider is running already, waits for that one. */
export const testConnection = (providerId: string): Promise<ConnectionTestResult> =>
	trials.get(providerId) ?? tryKeyOf(providerId)

const onTheirWay = new Set<Promise<unknown>>()

/** Tries a key as soon as it is stored. */
export function tryOnceStored(storing: Promise<{ id: string }>): void {
	const tried = storing.then(({ id }) => tryKeyOf(id)).catch(() => {})
	onTheirWay.add(tried)
	void tried.then(() => onTheirWay.delete(tried))
}

/** Waits for the tests that `tryOnceStored` has started so far. */
export const keysTried = async (): Promise<void> => void (await Promise.all(onTheirWay))
