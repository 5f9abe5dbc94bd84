import { errorText, isReason, newUuid, reasonText, TASK_BY_JOB_TYPE, tasksInTurn } from '#shared'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { loadRunners } from '../../nodes/models'
import { styleOfPicture } from '../castReferences'
import { makePicture, type PictureRequest } from '../makePicture'
import { createInProjects, openProject } from '../openProject'
import { queryCatalog } from '../queryCatalog'
import { materialNow } from '../storyMaterial'
import { linesNaming } from './linesNaming'
import { awaitsCover, type ProjectEntity } from './projectEntities'
import { entitiesNow, entityNow, patchEntities, patchEntity } from './storedEntities'

const COVER_WORKERS = 3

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

interface CoverRun {
	busy: boolean
	done: number
	total: number
	/** Why not a single cover could be made. */
	error?: string
}

/** It goes on whatever is on screen. */
export const useCoverRun = createInProjects<CoverRun>({ busy: false, done: 0, total: 0 })

interface Order {
	projectId: string
	isCancelled: boolean
	/** Those without a picture on its way. */
	waiting: Set<string>
	/** The pictures that are being made. */
	jobs: Set<string>
}
const latest = new Map<string, Order>()

/** The same for all of them. */
type Look = Pick<PictureRequest, 'model' | 'styleLine' | 'refAssetUrls'>

/** Gives every entity that lacks a cover one, a few at a time. */
export async function makeCovers(): Promise<void> {
	const projectId = openProject()
	const run = useCoverRun.of(projectId)
	const targets = Object.values(entitiesNow(projectId))
		.filter(awaitsCover)
		.map(({ id }) => id)
	if (run.getState().busy || targets.length === 0) return
	const material = materialNow()
	const order: Order = { projectId, isCancelled: false, waiting: new Set(targets), jobs: new Set() }
	latest.set(projectId, order)
	const tell = (changes: Partial<CoverRun>) => order.isCancelled || run.setState(changes)
	tell({ busy: true, done: 0, total: targets.length, error: undefined })
	patchEntities(order.waiting, { status: 'generating', lastError: null }, projectId)
	const failures: string[] = []
	const make = async (id: string, look: Look) => {
		if (order.isCancelled) return
		await makeCover(id, look, order).catch((failure) => {
			// Another run may have it by now.
			if (order.isCancelled && order.waiting.has(id)) return
			const lastError = reasonOf(failure)
			const isUnmade = order.isCancelled && lastError.includes(reasonText('cancelled'))
			failures.push(lastError)
			patchEntity(id, isUnmade ? { status: 'pending' } : { status: 'failed', lastError }, projectId)
		})
		tell({ done: run.getState().done + 1 })
	}
	try {
		// Without anybody to draw them, nobody pays for the words either.
		await loadRunners()
		const style = styleOfPicture(material)
		const model = await ipcClient.routes.resolve.invoke(TASK_BY_JOB_TYPE.image_gen(style))
		const inTurn = tasksInTurn(COVER_WORKERS)
		await Promise.all(targets.map((id) => inTurn(() => make(id, { ...style, model }))))
		tell({ busy: false, error: failures.length === targets.length ? failures[0] : undefined })
	} catch (failure) {
		if (order.isCancelled) return
		const error = reasonOf(failure)
		patchEntities(new Set(targets), { status: 'failed', lastError: error }, projectId)
		tell({ busy: false, error })
	}
}

/** Nothing more is ordered. What is being drawn already will be paid for: it still lands. */
export async function cancelCovers(): Promise<void> {
	const projectId = openProject()
	const order = latest.get(projectId)
	const run = useCoverRun.of(projectId)
	if (!order || !run.getState().busy) return
	order.isCancelled = true
	run.setState({ busy: false })
	patchEntities(order.waiting, { status: 'pending' }, projectId)
	for (const jobId of order.jobs) {
		const job = await ipcClient.jobs.get.invoke(jobId)
		if (job?.status === 'queued') await ipcClient.jobs.cancel.invoke(jobId)
	}
}

async function makeCover(id: string, look: Look, order: Order): Promise<void> {
	const { projectId } = order
	const entity = entityNow(id, projectId)
	if (!entity) return
	if (entity.cover) {
		order.waiting.delete(id)
		patchEntity(id, { status: 'generated' }, projectId)
		return
	}
	const script = await mainQueryClient.ensureQueryData(queryCatalog.script.latestForProject.queryOptions({ projectId }))
	const asked = buildCoverUserPrompt(entity, linesNaming(entity, script?.result.scenes ?? []))
	const { text } = await ipcClient.ai.generateText.invoke({ system: COVER_PROMPT_SYSTEM, prompt: asked })
	if (order.isCancelled) return
	order.waiting.delete(id)
	const prompt = text.trim() || asked
	const jobId = newUuid()
	order.jobs.add(jobId)
	const cover = await makePicture({ jobId, prompt, ratio: entity.category === 'scene' ? '9:16' : '3:2', ...look })
	order.jobs.delete(jobId)
	patchEntity(
		id,
		({ description, cover: chosen }) => ({
			// People may have chosen one meanwhile.
			...{ cover: chosen ?? cover, status: 'generated', lastError: null },
			description: description ?? prompt,
		}),
		projectId,
	)
}

const reasonOf = (error: unknown): string =>
	isReason(error, 'noProvider') ? reasonText('noProviderForCover') : errorText(error)
