import { type Given, modelTaking, offerOf, ownRecordOf, type ProviderContext, recordOf } from '#ai'
import type { ModelCapability } from '#shared'
import { listRemoteModels } from './remoteModels'

interface Wanted {
	capability: ModelCapability
	given: Given
	/** What the vendor has refused, the first one first. */
	refused: string[]
}

/**
 * What can be asked in place of the first model: the next of its row that takes what is given, then the newest that the
 * vendor itself lists.
 */
export async function findSuccessor(context: ProviderContext, wanted: Wanted): Promise<string | undefined> {
	const { type } = context
	const { capability, given, refused } = wanted
	const { models, newest, list } = ownRecordOf(context) ?? recordOf(type)
	const takes = (id: string) => capability === 'Text' || offerOf(type, id, capability).takes.includes(given)
	const row = models.find(({ id }) => id === refused[0])?.successors ?? []
	const next = row.map((id) => modelTaking(type, id, given)).find((id) => !refused.includes(id) && takes(id))
	if (next) return next
	if (list?.about)
		return (await listed(context)).find(({ id, caps }) => caps.includes(capability) && !refused.includes(id))?.id
	const pattern = newest[capability]
	return pattern && (await newestListed(context, pattern, refused))
}

const listed = (context: ProviderContext) => listRemoteModels(context).catch(() => [])

async function newestListed(context: ProviderContext, pattern: RegExp, refused: string[]): Promise<string | undefined> {
	const versionOf = (id: string) => pattern.exec(id)?.[1] ?? ''
	return (await listed(context))
		.map(({ id }) => id)
		.filter((id) => pattern.test(id) && !refused.includes(id))
		.toSorted((a, b) => versionOf(b).localeCompare(versionOf(a), 'en', { numeric: true }))[0]
}
