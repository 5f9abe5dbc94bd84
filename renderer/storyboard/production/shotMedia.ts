import { errorText } from '#shared'
import { showToast } from '../../canvas/workspace/feedback'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { unique } from '../../nodes/nodeFields'
import type { Frames } from '../frameSlots'
import { openProject } from '../openProject'
import { queryCatalog } from '../queryCatalog'
import { storeEdit } from '../storeEdit'

export const framesQuery = (projectId: string) => queryCatalog.project.getStoryboardFrames.queryOptions({ projectId })
export const variantsQuery = (projectId: string) =>
	queryCatalog.project.getStoryboardVariants.queryOptions({ projectId })

/** The candidates of each place, by its frame key. */
export type Variants = Readonly<Record<string, string[] | undefined>>

export interface ShotMedia {
	frames: Frames
	variants: Variants
}

export interface MediaChanges {
	/** Empty ones clear their place. */
	frames?: Record<string, string>
	variants?: Record<string, string[]>
}

/** The page's copy; nothing until it has been read. */
export function shownMedia(projectId = openProject()): ShotMedia | undefined {
	const frames = mainQueryClient.getQueryData<Frames>(framesQuery(projectId).queryKey)
	const variants = mainQueryClient.getQueryData<Variants>(variantsQuery(projectId).queryKey)
	return frames && variants && { frames, variants }
}

export async function readMedia(projectId = openProject()): Promise<ShotMedia> {
	await Promise.all([
		mainQueryClient.ensureQueryData(framesQuery(projectId)),
		mainQueryClient.ensureQueryData(variantsQuery(projectId)),
	])
	return shownMedia(projectId)!
}

/**
 * Changes the pictures and films of shots as they are at this moment. The page shows it at once, and results land also
 * while no storyboard is on screen.
 */
export async function changeMedia(
	change: (media: ShotMedia) => MediaChanges,
	projectId = openProject(),
): Promise<void> {
	let media = shownMedia(projectId)
	try {
		media ??= await readMedia(projectId)
	} catch (error) {
		showToast(errorText(error), 'error')
		return
	}
	const { frames = {}, variants = {} } = change(media)
	const entries = Object.entries(frames).map(([key, value]) => ({ key, value }))
	if (entries.length === 0 && Object.keys(variants).length === 0) return
	const [framesKey, variantsKey] = [framesQuery(projectId).queryKey, variantsQuery(projectId).queryKey]
	mainQueryClient.setQueryData(framesKey, { ...media.frames, ...frames })
	mainQueryClient.setQueryData(variantsKey, { ...media.variants, ...variants })
	await storeEdit([framesKey, variantsKey], () =>
		ipcClient.project.setStoryboardFrames.invoke({ projectId, entries, variants }),
	)
}

/** The candidates of a place with more of them, each once, and with what stands there now. */
export const joined = ({ frames, variants }: ShotMedia, key: string, urls: readonly string[]): string[] =>
	unique([...(variants[key] ?? []), frames[key], ...urls])

const chosen = new Map<string, number>()
const inProject = (projectId: string, key: string) => `${projectId} ${key}`

/** When somebody has last put something in a place, as far as this page knows. */
export const chosenAt = (key: string): number => chosen.get(inProject(openProject(), key)) ?? performance.timeOrigin

/** Puts a picture or a film in its place; what stood there stays a candidate. */
export function adoptFrame(key: string, url: string | null, projectId = openProject()): Promise<void> {
	chosen.set(inProject(projectId, key), Date.now())
	return changeMedia(
		(media) => ({
			frames: { [key]: url ?? '' },
			variants: { [key]: joined(media, key, url ? [url] : []) },
		}),
		projectId,
	)
}

export const addVariants = (key: string, urls: readonly string[], projectId?: string): Promise<void> =>
	changeMedia((media) => ({ variants: { [key]: joined(media, key, urls) } }), projectId)

/** The next candidate takes the place of one that stood there. */
export const removeVariantAt = (key: string, url: string): Promise<void> =>
	changeMedia(({ frames, variants }) => {
		const others = (variants[key] ?? []).filter((other) => other !== url)
		return {
			variants: { [key]: others },
			...(frames[key] === url && { frames: { [key]: others[0] ?? '' } }),
		}
	})
