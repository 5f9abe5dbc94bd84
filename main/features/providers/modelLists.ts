import { type ModelList, type ProviderContext, recordOf, trimmedBase } from '#ai'
import { Failure, reason } from '#shared'

/** How the vendor lists its models, and the host to ask. Throws if either is unknown. */
export function modelListOf({ type, baseURL }: ProviderContext): { list: ModelList; host: string } {
	const { list, host: ownHost } = recordOf(type)
	if (!list) throw new Failure(reason('noModelList', { type }))
	const host = baseURL || ownHost
	if (!host) throw new Failure(reason('noHost', { type }))
	return { list, host: trimmedBase(host) }
}
