import { ADAPTER_CATALOG } from './catalog'
import type { ProviderContext } from './contract'
import { videoAdapterFor } from './dispatch'
import { assertNoPageIn, TemporaryError } from './http'
import { recordOf } from './vendors'

const NOBODYS_TASK = '00000000-0000-4000-8000-000000000000'

/**
 * Tests a key if the vendor doesn't list its models. Vendors that make films are polled for a film that was never
 * ordered. Returns `undefined` if only an order could tell, and throws if the vendor can't be asked now.
 */
export async function tryKey(context: ProviderContext): Promise<boolean | undefined> {
	const { type } = context
	const adapters = ADAPTER_CATALOG.get(type)
	const answer = await adapters?.askWithKey?.(context)
	if (answer) {
		// A plugin may answer with a plain object.
		if (answer instanceof Response) await assertNoPageIn(answer)
		return answer.ok || (answer.status === 401 ? false : undefined)
	}
	const model = recordOf(type).defaults.Video
	if (!model || !adapters?.video) return undefined
	const { status, task, message } = await videoAdapterFor(context, model).poll(NOBODYS_TASK)
	if (task) return task === 'lost'
	if (status === 'transient_error') throw new TemporaryError(message)
	return undefined
}
