import { type ModelList, type ProviderContext, recordOf, trimmedBase } from '#ai'
import { reason } from '#shared'

/** The vendor's way to tell its models, and the host to ask. */
export function modelListOf({ type, baseURL }: ProviderContext): { list: ModelList; host: string } {
	const { list, host: ownHost } = recordOf(type)
	if (!list) throw new Error(reason('noModelList', { type }))
	const host = baseURL || ownHost
	if (!host) throw new Error(reason('noHost', { type }))
	return { list, host: trimmedBase(host) }
}
