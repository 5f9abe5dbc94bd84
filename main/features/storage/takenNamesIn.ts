import { openStorage } from './store'

/** The names of the files in a folder of the bucket. Empty if the bucket can't be listed. */
export async function takenNamesIn(configId: string | undefined, prefix: string): Promise<Set<string>> {
	const names = new Set<string>()
	try {
		const { adapter, ctx } = await openStorage(configId)
		let cursor: string | null = null
		do {
			const page = await adapter.listObjects({ prefix: ctx.rootPrefix + prefix, cursor, limit: 1000 })
			for (const { name } of page.files) names.add(name)
			cursor = page.nextCursor
		} while (cursor)
	} catch {
		return new Set()
	}
	return names
}
