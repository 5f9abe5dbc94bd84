import type { Asset } from '#shared'
import { mainQueryClient, queryEntry, useAnswer } from '../../core/answers'
import { heightRatioOfFile } from '../generation/takeResultShape'

const shapes = queryEntry('files.shape', async (file: Asset | undefined) => {
	const height = file && (await heightRatioOfFile({ url: file.assetUrl, isFilm: file.kind === 'video' }))
	return height ? { width: 1, height } : null
})

/** The aspect ratio of a picture or film. `undefined` until the file is read, and if it can't be read. */
export const useFileShape = (file: Asset | undefined) =>
	useAnswer(shapes.queryOptions(file, { enabled: file !== undefined })).data ?? undefined

/** Loads the aspect ratio of a file, unless it is known. A file that could not be read before is tried again. */
export const loadFileShape = async (file: Asset | undefined) =>
	file && (knownFileShape(file) ?? (await mainQueryClient.fetchQuery({ ...shapes.queryOptions(file), staleTime: 0 })))

/** The aspect ratio of a file, if it has already been loaded. */
export const knownFileShape = (file: Asset) =>
	mainQueryClient.getQueryData<{ width: number; height: number } | null>(shapes.queryKey(file)) ?? undefined
