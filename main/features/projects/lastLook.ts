import {
	buildShotRecords,
	FILM_SLOT,
	frameByNow,
	frameKey,
	pictureOf,
	type ShotRecord,
	type StoredShots,
	shotMark,
} from '#shared'
import { getCanvasManifest } from '../canvas/projects'
import { filledText, type JobInput, textsOf } from '../jobs/jobInput'
import type { StoryboardDesk } from '../jobs/storyboardDesk'
import { findStoryboard, type Storyboard } from './store'

interface KnownShots {
	script: object | undefined
	byId: ReadonlyMap<string, ShotRecord>
}

/**
 * A cache of shots, because hundreds of orders may ask in a row. Its key is the object with the user's edits, which
 * each change of a shot replaces.
 */
const known = new WeakMap<StoredShots, KnownShots>()

async function findShot(storyboard: Storyboard, id: string): Promise<ShotRecord | undefined> {
	const [{ shots: edited }, [script]] = await Promise.all([storyboard.read(), storyboard.scripts.list()])
	let shots = known.get(edited)
	if (!shots || shots.script !== script) {
		const { shots: rows } = buildShotRecords(script?.result, edited)
		shots = { script, byId: new Map(rows.map((shot) => [shot.id, shot])) }
		known.set(edited, shots)
	}
	return shots.byId.get(id)
}

/** `undefined` if the order's project doesn't exist, for example because it was deleted. */
async function storyboardOf({ projectId }: JobInput): Promise<Storyboard | undefined> {
	const { projects } = await getCanvasManifest()
	return projects.some(({ id }) => id === projectId) ? await findStoryboard(String(projectId)) : undefined
}

async function frameOf(input: JobInput): Promise<string | undefined> {
	const project = await (await storyboardOf(input))?.read()
	if (!project) return undefined
	const { storyboardFrames: frames, storyboardVariants: variants, storyboardBriefs: briefs } = project
	const [shotId, batch, redrawn] = [input.shotId, input.batch, input.redrawn].map(filledText)
	return frameByNow({ shotId, batch, briefs: textsOf(input.briefs), redrawn }, { frames, variants, briefs })
}

/**
 * Replaces outdated pictures in an order. In a film's order this can be the first frame (`frameOf`), in a picture's
 * order the covers that it refers to. The number of pictures stays the same, and so does the price.
 */
async function upToDate(type: string, input: JobInput): Promise<JobInput> {
	if (type === 'video_gen') {
		const frame = input.imageAssetUrl && (await frameOf(input))
		return frame && frame !== input.imageAssetUrl ? { ...input, imageAssetUrl: frame } : input
	}
	const lenders = Object.entries(Object(input.lenders))
	const project = await (await storyboardOf(input))?.read()
	if (!project || lenders.length === 0) return input
	const pictureNow = (id: unknown) => filledText(pictureOf(Object(project.projectAssets[String(id)])))
	const lent = new Map(lenders.map(([url, id]) => [url, pictureNow(id) ?? url]))
	return {
		...input,
		refAssetUrls: textsOf(input.refAssetUrls).map((url) => lent.get(url) ?? url),
		lenders: Object.fromEntries(lenders.map(([url, id]) => [lent.get(url), id])),
	}
}

async function hasFilm(storyboard: Storyboard, { id }: ShotRecord): Promise<boolean> {
	const { storyboardFrames } = await storyboard.read()
	return Boolean(storyboardFrames[frameKey(id, FILM_SLOT)])
}

/**
 * A retry is for the shot as it is now. An earlier change of its description, or a film that it has already, doesn't
 * make the retry unwanted.
 */
async function asOfNow(input: JobInput): Promise<JobInput> {
	const storyboard = await storyboardOf(input)
	const shot = storyboard && (await findShot(storyboard, String(input.shotId)))
	if (!shot || !input.shotMark) return input
	return { ...input, shotMark: shotMark(shot), isFirstFilm: input.isFirstFilm && !(await hasFilm(storyboard, shot)) }
}

/**
 * Why an order isn't wanted any more, or `undefined` if it is. The user may have deleted the shot, its slot or the
 * whole project, chosen a picture or a film, or changed the shot.
 */
const whyUnwanted: StoryboardDesk['whyUnwanted'] = async ({ type, input, attempts }) => {
	const { shotId, imgIdx, entityId, slot } = input
	const storyboard = await storyboardOf(input)
	if (!storyboard || imgIdx === null) return 'placeGone'
	if (!filledText(shotId)) {
		const { projectAssets } = await storyboard.read()
		return !filledText(slot) && Object(projectAssets[String(entityId)]).cover ? 'coverChosen' : undefined
	}
	const shot = await findShot(storyboard, String(shotId))
	if (!shot) return 'placeGone'
	if (input.isFirstFilm && (await hasFilm(storyboard, shot))) return 'filmChosen'
	// A picture that the user orders again is wanted even if the shot has a first frame now.
	if (type === 'image_gen' && attempts === 0 && (await frameOf(input))) return 'frameChosen'
	return input.shotMark && input.shotMark !== shotMark(shot) ? 'shotChanged' : undefined
}

/**
 * Checks an order against its storyboard right before it is sent. `jobs/jobsRouter.ts` explains the fields `batch`,
 * `briefs`, `shotMark`, `isFirstFilm`, `redrawn` and `lenders`.
 */
export const lastLook = { whyUnwanted, frameOf, upToDate, asOfNow }
