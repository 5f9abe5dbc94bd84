import { type Given, modelRecordOf, modelTaking, offerOf, type ProviderContext, recordOf } from '#ai'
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
	const isAble = (id: string) => !refused.includes(id) && offerOf(type, id, capability).takes.includes(given)
	const row = modelRecordOf(type, refused[0] ?? '')?.successors ?? []
	return row.map((id) => modelTaking(type, id, given)).find(isAble) ?? (await newestListed(context, wanted))
}

async function newestListed(context: ProviderContext, wanted: Wanted): Promise<string | undefined> {
	const pattern = recordOf(context.type).newest[wanted.capability]
	if (!pattern) return undefined
	const listed = await listRemoteModels(context).catch(() => [])
	const versionOf = (id: string) => pattern.exec(id)?.[1] ?? ''
	return listed
		.map(({ id }) => id)
		.filter((id) => pattern.test(id) && !wanted.refused.includes(id))
		.toSorted((a, b) => versionOf(b).localeCompare(versionOf(a), 'en', { numeric: true }))[0]
}
