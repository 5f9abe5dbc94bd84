import { delayOf, errorText, hasEnded, isReason, newUuid, reasonText, wasCancelled } from '#shared'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { loadRunners } from '../../nodes/models'
import { queuedBatches } from '../cancelBatches'
import { styleOfPicture } from '../castReferences'
import { createInProjects, openProject } from '../openProject'
import { requirePainter, toPictureJob } from '../pictureJob'
import { isBeingDrawn, placeKey, readPlaced, usePictureRun, usePlacedPictures } from '../placedPictures'
import { queryCatalog } from '../queryCatalog'
import { materialNow } from '../storyMaterial'
import { linesNaming } from './linesNaming'
import { needsCover, type ProjectEntity } from './projectEntities'
import { entitiesNow } from './storedEntities'

const COVER_PROMPT_SYSTEM = `You write vivid text-to-image prompts for the covers of film production entities (a character, a scene or a prop).
Given the entity's name, its category, its description and what its screenplay says of it, write ONE concise English image prompt of 1-3 sentences that describes its visual appearance, suitable for a cinematic concept-art cover.
Reply with the prompt ONLY — no labels, no quotes, no commentary.`

export function buildCoverUserPrompt(
	{ category, name, description, mentions }: ProjectEntity,
	lines: readonly string[],
): string {
	const parts = [
		`Category: ${category}`,
		`Name: ${name}`,
		description?.trim() && `Description: ${description.trim()}`,
		mentions.length > 0 && `Appears in: ${mentions.join(', ')}`,
		lines.length > 0 && `What the screenplay says:\n${lines.map((line) => `- ${line}`).join('\n')}`,
		`Write a cinematic text-to-image cover prompt for this ${category}. Portray the key visual traits clearly.`,
	]
	return parts.filter(Boolean).join('\n')
}

export const coverPlace = (entityId: string): string => placeKey({ entityId })

/** The status of an entity's cover, and the error if it could not be made. */
export function useCover({ id, cover, status }: ProjectEntity): { status: string; error?: string } {
	const { isRunning, error } = usePictureRun(coverPlace(id))
	if (isRunning) return { status: 'generating' }
	// An old error no longer matters if the user has set a cover since.
	return !cover && error ? { status: 'failed', error } : { status }
}

interface Sending {
	isPending: boolean
	/** Why nothing was ordered. */
	error?: string
}
const useSending = createInProjects<Sending>({ isPending: false })

/**
 * The progress of all batches of covers that are still running, and why they are held up. Also the error if the last
 * batch failed as a whole.
 */
export function useCoverRun() {
	const { isPending, error } = useSending()
	const covers = usePlacedPictures().filter(({ entityId, slot }) => entityId && !slot)
	const running = covers.filter((cover) => !hasEnded(cover))
	const batches = new Set(running.map(({ batch }) => batch))
	const together = covers.filter(({ batch }) => batches.has(batch))
	const last = covers.filter(({ batch }) => batch && batch === covers[0]?.batch)
	const failures = last.filter((cover) => cover.status === 'failed' && !wasCancelled(cover))
	return {
		isRunning: isPending || running.length > 0,
		done: together.length - running.length,
		total: together.length,
		batches: queuedBatches(running),
		delay: running.map(delayOf).find(Boolean),
		/** Set if the covers could not be ordered, or if all covers of the last batch have failed. */
		error: error ?? (running.length === 0 && failures.length === last.length ? failures[0]?.error : undefined),
	}
}

/** Orders a cover for each entity that needs one (`needsCover`) and has none on its way. */
export async function orderCovers(): Promise<void> {
	const projectId = openProject()
	const sending = useSending.of(projectId)
	const lacking = Object.values(entitiesNow(projectId)).filter(needsCover)
	const targets = lacking.filter(({ id }) => !isBeingDrawn(coverPlace(id)))
	if (sending.getState().isPending || targets.length === 0) return
	sending.setState({ isPending: true, error: undefined })
	try {
		const material = materialNow()
		await loadRunners()
		const look = styleOfPicture(material)
		// Throws if no provider makes pictures, so that no text model is paid for writing prompts in vain.
		await requirePainter(look)
		const latest = queryCatalog.script.latestForProject.queryOptions({ projectId })
		const scenes = (await mainQueryClient.ensureQueryData(latest))?.result.scenes ?? []
		const batch = newUuid()
		const orders = targets.map((entity) => {
			const prompt = buildCoverUserPrompt(entity, linesNaming(entity, scenes))
			const ratio = entity.category === 'scene' ? '9:16' : '3:2'
			const request = { system: COVER_PROMPT_SYSTEM, prompt, ratio, ...look }
			return toPictureJob(request, { entityId: entity.id, projectId, batch })
		})
		await ipcClient.jobs.enqueueAll.invoke(orders)
		await readPlaced(projectId)
		sending.setState({ isPending: false })
	} catch (failure) {
		const error = isReason(failure, 'noProvider') ? reasonText('noProviderForCover') : errorText(failure)
		sending.setState({ isPending: false, error })
	}
}
