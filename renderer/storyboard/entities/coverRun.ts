import { create } from 'zustand'
import { errorText, isReason, reason, tasksInTurn } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import type { ModelRef } from '../../nodes/models'
import { makePicture } from '../makePicture'
import { awaitsCover, type ProjectEntity } from './projectEntities'
import { entitiesNow, entityNow, patchEntities, patchEntity } from './storedEntities'

const COVER_WORKERS = 3

const COVER_PROMPT_SYSTEM = `You write vivid text-to-image prompts for the covers of film production entities (a character, a scene or a prop).
Given the entity's name, its category, its description and the scenes that it occurs in, write ONE concise English image prompt of 1-3 sentences that describes its visual appearance, suitable for a cinematic concept-art cover.
Reply with the prompt ONLY — no labels, no quotes, no commentary.`

export function buildCoverUserPrompt({ category, name, description, mentions }: ProjectEntity): string {
	const lines = [
		`Category: ${category}`,
		`Name: ${name}`,
		description?.trim() && `Description: ${description.trim()}`,
		mentions.length > 0 && `Appears in: ${mentions.join(', ')}`,
		`Write a cinematic text-to-image cover prompt for this ${category}. Portray the key visual traits clearly.`,
	]
	return lines.filter(Boolean).join('\n')
}

interface CoverRun {
	busy: boolean
	done: number
	total: number
	/** Why not a single cover could be made. */
	error?: string
}

/** It goes on whatever is on screen. */
export const useCoverRun = create<CoverRun>()(() => ({ busy: false, done: 0, total: 0 }))

/** Gives every entity that lacks a cover one, a few at a time. */
export async function makeCovers(): Promise<void> {
	const targets = entitiesNow()
		.filter(awaitsCover)
		.map(({ id }) => id)
	if (useCoverRun.getState().busy || targets.length === 0) return
	useCoverRun.setState({ busy: true, done: 0, total: targets.length, error: undefined })
	patchEntities(new Set(targets), { status: 'generating', lastError: null })
	const failures: string[] = []
	const make = async (id: string, model: ModelRef) => {
		await makeCover(id, model).catch((failure) => {
			const lastError = reasonOf(failure)
			failures.push(lastError)
			patchEntity(id, { status: 'failed', lastError })
		})
		useCoverRun.setState(({ done }) => ({ done: done + 1 }))
	}
	try {
		// Without anybody to draw them, nobody pays for the words either.
		const model = await ipcClient.routes.resolve.invoke('text-to-image')
		const inTurn = tasksInTurn(COVER_WORKERS)
		await Promise.all(targets.map((id) => inTurn(() => make(id, model))))
		useCoverRun.setState({ busy: false, error: failures.length === targets.length ? failures[0] : undefined })
	} catch (failure) {
		const error = reasonOf(failure)
		patchEntities(new Set(targets), { status: 'failed', lastError: error })
		useCoverRun.setState({ busy: false, error })
	}
}

async function makeCover(id: string, model: ModelRef): Promise<void> {
	const entity = entityNow(id)
	if (!entity) return
	const asked = buildCoverUserPrompt(entity)
	const { text } = await ipcClient.ai.generateText.invoke({ system: COVER_PROMPT_SYSTEM, prompt: asked })
	const prompt = text.trim() || asked
	const cover = await makePicture({ prompt, ratio: entity.category === 'scene' ? '9:16' : '3:2', model })
	patchEntity(id, ({ description }) => ({
		...{ cover, status: 'generated', lastError: null },
		description: description ?? prompt,
	}))
}

const reasonOf = (error: unknown): string =>
	isReason(error, 'noProvider') ? reason('noProviderForCover') : errorText(error)
