import { type Briefs, errorText, hasBrief, mapValues, type ShotMedia } from '#shared'
import { showToast } from '../../canvas/workspace/feedback'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { storePicture } from '../../nodes/assets/storePicture'
import { unique } from '../../nodes/nodeFields'
import { byHand, followByHand } from '../byHand'
import type { Frames } from '../frameSlots'
import { openProject } from '../openProject'
import { queryCatalog } from '../queryCatalog'
import { storeEdit } from '../storeEdit'

export const framesQuery = (projectId: string) => queryCatalog.project.getStoryboardFrames.queryOptions({ projectId })
export const variantsQuery = (projectId: string) =>
	queryCatalog.project.getStoryboardVariants.queryOptions({ projectId })
export const briefsQuery = (projectId: string) => queryCatalog.project.getStoryboardBriefs.queryOptions({ projectId })

/** The candidates of each slot, by `frameKey`. */
export type Variants = ShotMedia['variants']

export interface MediaChanges {
	/** What each slot shows, by `frameKey`. An empty text clears the slot. */
	frames?: Record<string, string>
	variants?: Record<string, string[]>
	briefs?: Record<string, string[]>
}

/** The pictures and films of all shots as the page shows them. `undefined` until they have been read. */
export function shownMedia(projectId = openProject()): ShotMedia | undefined {
	const frames = mainQueryClient.getQueryData<Frames>(framesQuery(projectId).queryKey)
	const variants = mainQueryClient.getQueryData<Variants>(variantsQuery(projectId).queryKey)
	const briefs = mainQueryClient.getQueryData<Briefs>(briefsQuery(projectId).queryKey)
	return frames && variants && briefs && { frames, variants, briefs }
}

export async function readMedia(projectId = openProject()): Promise<ShotMedia> {
	await Promise.all([
		mainQueryClient.ensureQueryData(framesQuery(projectId)),
		mainQueryClient.ensureQueryData(variantsQuery(projectId)),
		mainQueryClient.ensureQueryData(briefsQuery(projectId)),
	])
	return shownMedia(projectId)!
}

/**
 * Changes the pictures and films of shots, also while no storyboard is on screen. `change` gets what they are at this
 * moment. The page shows the change at once. Returns `false` if it could not be stored.
 */
export async function changeMedia(
	change: (media: ShotMedia) => MediaChanges,
	projectId = openProject(),
): Promise<boolean> {
	let media = shownMedia(projectId)
	try {
		media ??= await readMedia(projectId)
	} catch (error) {
		showToast(errorText(error), 'error')
		return false
	}
	const { frames = {}, variants = {}, briefs = {} } = change(media)
	const entries = Object.entries(frames).map(([key, value]) => ({ key, value }))
	if (entries.length + Object.keys(variants).length + Object.keys(briefs).length === 0) return true
	const [framesKey, variantsKey, briefsKey] = [framesQuery, variantsQuery, briefsQuery].map(
		(query) => query(projectId).queryKey,
	)
	mainQueryClient.setQueryData(framesKey!, { ...media.frames, ...frames })
	mainQueryClient.setQueryData(variantsKey!, { ...media.variants, ...variants })
	mainQueryClient.setQueryData(briefsKey!, { ...media.briefs, ...briefs })
	return await storeEdit([framesKey!, variantsKey!, briefsKey!], () =>
		ipcClient.project.setStoryboardFrames.invoke({ projectId, entries, variants, briefs }),
	)
}

followByHand({
	shown: () => shownMedia()?.frames ?? {},
	putBack: (frames: Record<string, string | undefined>) =>
		void changeMedia(() => ({ frames: mapValues(frames, (url) => url ?? '') })),
})
followByHand({
	shown: () => shownMedia()?.variants ?? {},
	putBack: (variants: Record<string, string[] | undefined>) =>
		void changeMedia(() => ({ variants: mapValues(variants, (urls) => urls ?? []) })),
})
followByHand({
	shown: () => shownMedia()?.briefs ?? {},
	putBack: (briefs: Record<string, string[] | undefined>) =>
		void changeMedia(() => ({ briefs: mapValues(briefs, (urls) => urls ?? []) })),
})

/** The candidates of a slot with what it shows now and with `urls`, without repetitions. */
export const joined = (
	{ frames, variants }: Omit<ShotMedia, 'briefs'>,
	key: string,
	urls: readonly string[],
): string[] => unique([...(variants[key] ?? []), frames[key], ...urls])

const chosen = new Map<string, number>()
const inProject = (projectId: string, key: string) => `${projectId} ${key}`

/** When `adoptFrame` or `pickFrame` last changed a slot, or when the page was loaded if neither has since. */
export const chosenAt = (key: string): number => chosen.get(inProject(openProject(), key)) ?? performance.timeOrigin

/** Puts a picture or a film into a slot, or clears it. What the slot showed before stays a candidate. */
export function adoptFrame(key: string, url: string | null, projectId = openProject()): Promise<boolean> {
	chosen.set(inProject(projectId, key), Date.now())
	return changeMedia((media) => adopted(media, key, url), projectId)
}

const withBrief = (url: string, brief: string, { briefs }: ShotMedia) => ({
	[brief]: unique([url, ...(briefs[brief] ?? [])]),
})

const adopted = (media: ShotMedia, key: string, url: string | null) => ({
	frames: { [key]: url ?? '' },
	variants: { [key]: joined(media, key, url ? [url] : []) },
})

/**
 * `adoptFrame`, as an undo step if the project is open. The caller names the project, because the user may have opened
 * another one during an upload.
 */
export const bringFrame = (key: string, url: string, projectId: string): boolean =>
	byHand(() => void adoptFrame(key, url, projectId))

/**
 * Puts a picture that the user has chosen into a slot, as an undo step if the project is open. `brief` (from `briefOf`)
 * says what the shot has to show now. A generated picture then counts as made for `brief`, so that it isn't taken for
 * outdated. An upload never counts as outdated.
 */
export function pickFrame(key: string, url: string, brief: string, projectId = openProject()): void {
	chosen.set(inProject(projectId, key), Date.now())
	const pick = (media: ShotMedia) => ({
		...adopted(media, key, url),
		briefs: hasBrief(url, media.briefs) ? withBrief(url, brief, media) : {},
	})
	byHand(() => void changeMedia(pick, projectId))
}

/** `pickFrame` for a picture of the canvas. A remote one is copied first, because its address may expire. */
export async function pickWired(key: string, url: string, brief: string, projectId = openProject()): Promise<void> {
	try {
		pickFrame(key, await storePicture(url), brief, projectId)
	} catch (error) {
		showToast(errorText(error), 'error')
	}
}

export const addVariants = (key: string, urls: readonly string[], projectId?: string): Promise<boolean> =>
	changeMedia((media) => ({ variants: { [key]: joined(media, key, urls) } }), projectId)

/** Removes a candidate. If the slot showed it, the slot then shows the first of the others. */
export function removeVariantAt(key: string, url: string): void {
	const remove = ({ frames, variants }: ShotMedia) => {
		const others = (variants[key] ?? []).filter((other) => other !== url)
		return {
			variants: { [key]: others },
			...(frames[key] === url && { frames: { [key]: others[0] ?? '' } }),
		}
	}
	byHand(() => void changeMedia(remove), 'storyboard.candidateDeleted')
}
