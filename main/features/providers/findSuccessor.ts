import { type Given, modelTaking, offerOf, ownRecordOf, type ProviderContext, recordOf } from '#ai'
import type { ModelCapability } from '#shared'
import { listRemoteModels } from './remoteModels'
import { ableModelsOf } from './store'

interface Wanted {
	capability: ModelCapability
	given: Given
	/** The models that the vendor has refused, in the order in which they were tried. */
	refused: string[]
}

/** The model to ask in place of the first one that was refused. `undefined` if there is none. */
export const findSuccessor = (context: ProviderContext, wanted: Wanted): Promise<string | undefined> =>
	ownRecordOf(context) ? successorAtVendor(context, wanted) : successorAtRelay(context, wanted)

/**
 * The models that take what is given and that the vendor hasn't refused. A model that doesn't take it may be replaced
 * by its stand-in: see `modelTaking`.
 */
function ableOf(
	modelIds: readonly string[],
	{ type }: ProviderContext,
	{ capability, given, refused }: Wanted,
): string[] {
	const takes = (id: string) => capability === 'Text' || offerOf(type, id, capability).takes.includes(given)
	return modelIds.map((id) => modelTaking(type, id, given)).filter((id) => !refused.includes(id) && takes(id))
}

/** The first able model among the refused model's known successors, else one from the vendor's own list. */
async function successorAtVendor(context: ProviderContext, wanted: Wanted): Promise<string | undefined> {
	const { capability, refused } = wanted
	const { models, newest, list } = ownRecordOf(context) ?? recordOf(context.type)
	const row = models.find(({ id }) => id === refused[0])?.successors ?? []
	const [next] = ableOf(row, context, wanted)
	if (next) return next
	if (list?.about)
		return (await listed(context)).find(({ id, caps }) => caps.includes(capability) && !refused.includes(id))?.id
	const pattern = newest[capability]
	return pattern && (await newestListed(context, pattern, refused))
}

/**
 * Finds the next model to ask at a relay. This may be a successor from the vendor whose API the relay uses, or one of
 * the provider's models in the settings. Models that the relay itself lists go first. Otherwise one missing model after
 * another would be tried.
 */
async function successorAtRelay(context: ProviderContext, wanted: Wanted): Promise<string | undefined> {
	const known = await successorAtVendor(context, wanted)
	const stored = await ableModelsOf(context.providerId, wanted.capability)
	const candidates = [...(known ? [known] : []), ...ableOf(stored, context, wanted)]
	const there = new Set((await listed(context)).map(({ id }) => id))
	return candidates.find((id) => there.has(id)) ?? candidates[0]
}

const listed = (context: ProviderContext) => listRemoteModels(context).catch(() => [])

async function newestListed(context: ProviderContext, pattern: RegExp, refused: string[]): Promise<string | undefined> {
	const versionOf = (id: string) => pattern.exec(id)?.[1] ?? ''
	return (await listed(context))
		.map(({ id }) => id)
		.filter((id) => pattern.test(id) && !refused.includes(id))
		.toSorted((a, b) => versionOf(b).localeCompare(versionOf(a), 'en', { numeric: true }))[0]
}
