import { buildShotRecords, fittingFrame, pictureOf, type ShotRecord, type StoredShots, shotMark } from '#shared'
import { getCanvasManifest } from '../canvas/projects'
import { filledText, type JobInput, textsOf } from '../jobs/jobInput'
import type { StoryboardDesk } from '../jobs/storyboardDesk'
import { findStoryboard, type Storyboard } from './store'

interface KnownShots {
	script: object | undefined
	byId: ReadonlyMap<string, ShotRecord>
}

/** By what people have made of them: hundreds of orders may ask in a row. */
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

const storyboardOf = ({ projectId }: JobInput): Promise<Storyboard> => findStoryboard(filledText(projectId))

/** With what a shot of a batch can begin by now: people may have put another picture there. */
async function frameOf(input: JobInput): Promise<string | undefined> {
	const [shotId, batch, [brief]] = [filledText(input.shotId), filledText(input.batch), textsOf(input.briefs)]
	if (!shotId || !batch || !brief) return undefined
	const project = await (await storyboardOf(input)).read()
	const { storyboardFrames: frames, storyboardVariants: variants, storyboardBriefs: briefs } = project
	return fittingFrame(shotId, brief, { frames, variants, briefs })
}

/** The same order with the pictures that it is to go by now. Their number stays, and with it the price. */
async function upToDate(type: string, input: JobInput): Promise<JobInput> {
	if (type === 'video_gen') {
		const frame = input.imageAssetUrl && (await frameOf(input))
		// The page may have yet to put a new one in the place of the former.
		const isRight = !frame || frame === input.imageAssetUrl || frame === input.redrawn
		return isRight ? input : { ...input, imageAssetUrl: frame }
	}
	const lenders = Object.entries(Object(input.lenders))
	if (lenders.length === 0) return input
	const { projectAssets } = await (await storyboardOf(input)).read()
	const pictures = new Map(lenders.map(([url, id]) => [url, filledText(pictureOf(Object(projectAssets[String(id)])))]))
	return { ...input, refAssetUrls: textsOf(input.refAssetUrls).map((url) => pictures.get(url) ?? url) }
}

/**
 * People may have deleted the shot, its slot or its whole project, have chosen a picture themselves, or want the shot to
 * show something else. Whoever has an order tried again wants it as it is.
 */
const whyUnwanted: StoryboardDesk['whyUnwanted'] = async ({ type, input, attempts }) => {
	const { shotId, projectId, imgIdx, entityId, slot } = input
	const { projects } = await getCanvasManifest()
	if (!projects.some(({ id }) => id === projectId) || imgIdx === null) return 'placeGone'
	const storyboard = await storyboardOf(input)
	if (!filledText(shotId)) {
		const { projectAssets } = await storyboard.read()
		return !filledText(slot) && Object(projectAssets[String(entityId)]).cover ? 'coverChosen' : undefined
	}
	const shot = await findShot(storyboard, String(shotId))
	if (!shot) return 'placeGone'
	if (attempts > 0) return undefined
	// A batch orders only what isn't there, or what is to be drawn anew.
	const frame = type === 'image_gen' ? await frameOf(input) : undefined
	if (frame && frame !== input.redrawn) return 'frameChosen'
	return input.shotMark && input.shotMark !== shotMark(shot) ? 'shotChanged' : undefined
}

/** What is looked at once more when an order's turn has come. */
export const lastLook = { whyUnwanted, frameOf, upToDate }
