import { useQuery } from '@tanstack/react-query'
import type { CSSProperties } from 'react'
import { mainQueryClient } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import { openProject, useOpenProject } from './openProject'
import { queryCatalog } from './queryCatalog'
import { storeEdit } from './storeEdit'

const ratioQuery = (projectId: string) => queryCatalog.project.getRatio.queryOptions({ projectId })
const UPRIGHT = '9:16'

/** The aspect ratio of the film and of its pictures, as the user chose it last. */
export const useFilmRatio = (enabled: boolean): string =>
	useQuery({ ...ratioQuery(useOpenProject()), enabled }).data || UPRIGHT

export const readFilmRatio = async (projectId: string): Promise<string> =>
	(await mainQueryClient.ensureQueryData(ratioQuery(projectId))) || UPRIGHT

export function keepFilmRatio(ratio: string): void {
	const projectId = openProject()
	const { queryKey } = ratioQuery(projectId)
	mainQueryClient.setQueryData(queryKey, ratio)
	void storeEdit([queryKey], () => ipcClient.project.setRatio.invoke({ projectId, ratio }))
}

/** The width divided by the height, as a number. An unreadable ratio counts as 9:16. */
export function shapeOf(ratio: string): number {
	const [width = 0, height = 0] = ratio.split(':').map(Number)
	return width > 0 && height > 0 ? width / height : 9 / 16
}

/** The width of a tile that has the same area as a 9:16 tile of width `uprightWidth`. */
export const tileWidth = (ratio: string, uprightWidth: number): number =>
	Math.round(uprightWidth * Math.sqrt((shapeOf(ratio) * 16) / 9))

export const tileStyle = (ratio: string, uprightWidth: number): CSSProperties => ({
	width: tileWidth(ratio, uprightWidth),
	aspectRatio: shapeOf(ratio),
})
