import * as z from 'zod'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { replacedModelsFile } from '../../core/paths'
import { broadcast } from '../../ipc/push'
import { providerNameOf } from './store'

/** A model that its vendor has removed or closed to the account. `successor` is used where the user chose no model. */
const ReplacedModel = z.object({ providerId: z.string(), model: z.string(), successor: z.string() })
type ReplacedModel = z.output<typeof ReplacedModel>

const valid = (stored: unknown[]): ReplacedModel[] =>
	stored.flatMap((entry) => ReplacedModel.safeParse(entry).data ?? [])

/** The model itself, or its successor if it was replaced. */
export async function servingModel(providerId: string, model: string): Promise<string> {
	const replaced = valid(await readJsonList(replacedModelsFile))
	return replaced.find((entry) => entry.providerId === providerId && entry.model === model)?.successor ?? model
}

/** Stores the successor of a model. Returns `false` if it was known already. */
const keepSuccessor = ({ providerId, model, successor }: ReplacedModel): Promise<boolean> =>
	changeJsonList(replacedModelsFile, async (stored, write) => {
		const all = valid(stored)
		const own = all.filter((entry) => entry.providerId === providerId)
		if (own.some((entry) => entry.model === model && entry.successor === successor)) return false
		// Models that `model` had replaced now lead to its successor. An entry for the successor itself is removed, because
		// that model works again.
		const kept = own
			.filter((entry) => entry.model !== model && entry.model !== successor)
			.map((entry) => (entry.successor === model ? { ...entry, successor } : entry))
		const others = all.filter((entry) => entry.providerId !== providerId)
		await write([...others, ...kept, { providerId, model, successor }])
		return true
	})

/**
 * Uses the successor from now on in place of a model that the user hadn't chosen, and tells the user. If the successor
 * can't be stored, that is only logged, because the vendor has already taken the order.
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
