import { DEFAULT_PROJECT_ID, errorText } from '#shared'
import { showToast } from '../../canvas/workspace/feedback'
import { ipcClient } from '../../core/ipcClient'
import { mainQueryClient } from '../../frame/windows/mainQueryClient'
import { unique } from '../../nodes/nodeFields'
import type { Frames } from '../frameSlots'
import { queryCatalog } from '../queryCatalog'
import { storeEdit } from '../storeEdit'

const PROJECT = { projectId: DEFAULT_PROJECT_ID }
export const framesQuery = queryCatalog.project.getStoryboardFrames.queryOptions(PROJECT)
export const variantsQuery = queryCatalog.project.getStoryboardVariants.queryOptions(PROJECT)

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
export function shownMedia(): ShotMedia | undefined {
	const frames = mainQueryClient.getQueryData<Frames>(framesQuery.queryKey)
	const variants = mainQueryClient.getQueryData<Variants>(variantsQuery.queryKey)
	return frames && variants && { frames, variants }
}

export async function readMedia(): Promise<ShotMedia> {
	await Promise.all([mainQueryClient.ensureQueryData(framesQuery), mainQueryClient.ensureQueryData(variantsQuery)])
	return shownMedia()!
}

/**
 * Changes the pictures and films of shots as they are at this moment. The page shows it at once, and results land also
 * while no storyboard is on screen.
 */
export async function changeMedia(change: (media: ShotMedia) => MediaChanges): Promise<void> {
	let media = shownMedia()
	try {
		media ??= await readMedia()
	} catch (error) {
		showToast(errorText(error), 'error')
		return
	}
	const { frames = {}, variants = {} } = change(media)
	const entries = Object.entries(frames).map(([key, value]) => ({ key, value }))
	if (entries.length === 0 && Object.keys(variants).length === 0) return
	mainQueryClient.setQueryData(framesQuery.queryKey, { ...media.frames, ...frames })
	mainQueryClient.setQueryData(variantsQuery.queryKey, { ...media.variants, ...variants })
	await storeEdit([framesQuery.queryKey, variantsQuery.queryKey], () =>
		ipcClient.project.setStoryboardFrames.invoke({ ...PROJECT, entries, variants }),
	)
}

/** The candidates of a place with more of them, each once, and with what stands there now. */
export const joined = ({ frames, variants }: ShotMedia, key: string, urls: readonly string[]): string[] =>
	unique([...(variants[key] ?? []), frames[key], ...urls])

const chosen = new Map<string, number>()

/** When somebody has last put something in a place, as far as this page knows. */
export const chosenAt = (key: string): number => chosen.get(key) ?? performance.timeOrigin

/** Puts a picture or a film in its place; what stood there stays a candidate. */
export function adoptFrame(key: string, url: string | null): Promise<void> {
	chosen.set(key, Date.now())
	return changeMedia((media) => ({
		frames: { [key]: url ?? '' },
		variants: { [key]: joined(media, key, url ? [url] : []) },
	}))
}

export const addVariants = (key: string, urls: readonly string[]): Promise<void> =>
	changeMedia((media) => ({ variants: { [key]: joined(media, key, urls) } }))

/** The next candidate takes the place of one that stood there. */
export const removeVariantAt = (key: string, url: string): Promise<void> =>
	changeMedia(({ frames, variants }) => {
		const others = (variants[key] ?? []).filter((other) => other !== url)
		return {
			variants: { [key]: others },
			...(frames[key] === url && { frames: { [key]: others[0] ?? '' } }),
		}
	})
