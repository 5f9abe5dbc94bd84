import * as z from 'zod'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { replacedModelsFile } from '../../core/paths'
import { broadcast } from '../../ipc/push'
import { providerNameOf } from './store'

/** A model that its vendor has no more, or not for this account, and the one that serves where nobody chooses. */
const ReplacedModel = z.object({ providerId: z.string(), model: z.string(), successor: z.string() })
type ReplacedModel = z.output<typeof ReplacedModel>

const valid = (stored: unknown[]): ReplacedModel[] =>
	stored.flatMap((entry) => ReplacedModel.safeParse(entry).data ?? [])

/** The model itself, or what has taken its place. */
export async function servingModel(providerId: string, model: string): Promise<string> {
	const replaced = valid(await readJsonList(replacedModelsFile))
	return replaced.find((entry) => entry.providerId === providerId && entry.model === model)?.successor ?? model
}

/** Says whether that is news. */
const keepSuccessor = ({ providerId, model, successor }: ReplacedModel): Promise<boolean> =>
	changeJsonList(replacedModelsFile, async (stored, write) => {
		const all = valid(stored)
		const own = all.filter((entry) => entry.providerId === providerId)
		if (own.some((entry) => entry.model === model && entry.successor === successor)) return false
		// What has led to the model leads past it, and what is there again leads nowhere.
		const kept = own
			.filter((entry) => entry.model !== model && entry.model !== successor)
			.map((entry) => (entry.successor === model ? { ...entry, successor } : entry))
		const others = all.filter((entry) => entry.providerId !== providerId)
		await write([...others, ...kept, { providerId, model, successor }])
		return true
	})

/**
 * Nobody had chosen the model that is gone: from now on its successor serves, and people hear of it once. Never fails, as
 * the successor is at work already: what can't be stored now is found out again by the next order.
 */
export async function replaceModel({ nodeId, ...change }: ReplacedModel & { nodeId?: string }): Promise<void> {
	const isNews = await keepSuccessor(change).catch((error) => {
		console.error('[providers] what has taken the place of a model could not be stored:', error)
		return false
	})
	if (!isNews) return
	const { providerId, model, successor } = change
	broadcast('jobs:modelReplaced', { nodeId, provider: await providerNameOf(providerId), model, successor })
}
