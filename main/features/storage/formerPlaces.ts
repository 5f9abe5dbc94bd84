import { changeJsonList, readJsonList } from '../../core/jsonList'
import { formerPlacesFile } from '../../core/paths'
import type { StorageConfig } from './storageConfig'

/**
 * The bucket, root folder and CDN that a configuration had at some time. Boards may still hold addresses from that time.
 */
export interface FormerPlace
	extends Pick<StorageConfig, 'kind' | 'region' | 'endpoint' | 'bucket' | 'rootPrefix' | 'cdnBase'> {
	/** Missing, like `region` and `endpoint`, in places that early versions have stored. */
	configId?: string
}

/** Call this before configurations are changed or removed, because the files stay in their buckets. */
export const rememberPlaces = (configs: StorageConfig[]): Promise<void> =>
	changeJsonList(formerPlacesFile, async (stored, write) => {
		const known = new Set(stored.map((place) => JSON.stringify(place)))
		const unknown = configs
			.filter(({ bucket }) => bucket)
			.map(
				({ id, kind, region, endpoint, bucket, rootPrefix, cdnBase }): FormerPlace => ({
					configId: id,
					kind,
					region,
					endpoint,
					bucket,
					rootPrefix,
					cdnBase,
				}),
			)
			.filter((place) => !known.has(JSON.stringify(place)))
		if (unknown.length > 0) await write([...stored, ...unknown])
	})

export const formerPlaces = async (): Promise<FormerPlace[]> => (await readJsonList(formerPlacesFile)) as FormerPlace[]
