import { changeJsonList, readJsonList } from '../../core/jsonList'
import { formerPlacesFile } from '../../core/paths'
import type { StorageConfig } from './storageConfig'

/** A root folder and a CDN that a bucket was set up with before. Boards may still hold addresses from that time. */
type FormerPlace = Pick<StorageConfig, 'kind' | 'bucket' | 'rootPrefix' | 'cdnBase'>

const isEqual = (a: FormerPlace, b: FormerPlace): boolean =>
	a.kind === b.kind && a.bucket === b.bucket && a.rootPrefix === b.rootPrefix && a.cdnBase === b.cdnBase

/** Call this before configurations are changed or removed, because the files stay in their buckets. */
export const rememberPlaces = (configs: StorageConfig[]): Promise<void> =>
	changeJsonList(formerPlacesFile, async (stored, write) => {
		const known = stored as FormerPlace[]
		const unknown = configs
			.filter((config) => config.bucket && (config.rootPrefix || config.cdnBase))
			.filter((config) => !known.some((place) => isEqual(place, config)))
			.map(({ kind, bucket, rootPrefix, cdnBase }) => ({ kind, bucket, rootPrefix, cdnBase }))
		if (unknown.length > 0) await write([...known, ...unknown])
	})

export async function formerPlacesOf(bucket: Pick<StorageConfig, 'kind' | 'bucket'>): Promise<FormerPlace[]> {
	const places = (await readJsonList(formerPlacesFile)) as FormerPlace[]
	return places.filter((place) => place.kind === bucket.kind && place.bucket === bucket.bucket)
}
