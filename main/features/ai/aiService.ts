/*
 * Gets text from a model that `askForText` picks, either for a caller directly or as a shot list
 * for a board. The work sits in a callback, which is handed the provider and model to use, so
 * limits and adapters are looked up there and not before. `generateText` returns the cleaned
 * answer, while `generateGraph` parses it and passes the shots to `shotsToCanvasOps`. Both throw a
 * `Failure` when nothing usable came back.
 */
import { type TextResult, textAdapterFor } from '#ai'
import { type CanvasOp, Failure, reason, whyUnfinished } from '#shared'
import { buildSkillPipeline, runSkillPipeline } from '#skills'
import { askForText, type Choice } from '../providers/findServing'
import { outputLimitOf } from '../providers/store'
import { extractJson, stripThinking } from './jsonExtract'
import type { GraphGeneration, TextGeneration } from './requests'
import { SHOT_LIST_SYSTEM_PROMPT, type ShotListItem, shotsToCanvasOps } from './shotGraph'

export interface GeneratedText extends TextResult {
	/** The model that wrote the text. */
	model: string
}

export async function generateText(request: TextGeneration & Pick<Choice, 'isAgreed'>): Promise<GeneratedText> {
	const { providerId, model, isAgreed, skills, skillOptions, ...asked } = request
	let { prompt = '' } = asked
	// Skills change only `prompt`; a request that has just `messages` skips them.
	if (prompt) {
		const { pipeline } = buildSkillPipeline({ skills, skillOptions }, 'text')
		prompt = (await runSkillPipeline({ prompt, modality: 'text' }, pipeline)).prompt
	}
	return askForText({ providerId, modelId: model, isAgreed }, async ({ context, modelId, ...server }) => {
		const limit = await outputLimitOf(server.providerId, modelId)
		const { maxOutputTokens: wanted = limit } = asked
		// With a limit of 8192, a wish for 50000 becomes 8192, and no wish becomes 8192 too.
		// Without a known limit the wish stands, and may be undefined.
		const maxOutputTokens = wanted && limit ? Math.min(wanted, limit) : wanted
		const answer = await textAdapterFor(context, modelId).generate({ ...asked, prompt, maxOutputTokens })
		const text = stripThinking(answer.text).trim()
		// An answer that only calls tools has no text and still counts.
		if (!text && !answer.toolCalls)
			throw new Failure(whyUnfinished(answer.stopReason) ?? reason('noReply', { api: modelId }))
		return { ...answer, text, model: modelId }
	})
}

/** Asks a text model to divide a brief into shots. Returns them as operations that add nodes and edges to a board. */
export async function generateGraph(request: GraphGeneration): Promise<{ title: string; ops: CanvasOp[] }> {
	const choice = { providerId: request.providerId, modelId: request.model }
	const { text, stopReason } = await askForText(choice, async ({ context, providerId, modelId }) =>
		textAdapterFor(context, modelId).generate({
			system: SHOT_LIST_SYSTEM_PROMPT,
			prompt: `Brief: ${request.prompt}`,
			maxOutputTokens: await outputLimitOf(providerId, modelId),
		}),
	)
	// The raw text goes in, because `extractJson` strips the thinking itself.
	const answer = extractJson(text) as { title?: unknown; shots?: unknown } | null
	if (answer === null) throw new Failure(whyUnfinished(stopReason) ?? reason('noShotList'))
	// `null` entries must go, since reading a field of `null` throws. Strings or numbers may stay:
	// they have no `id`, so they give no node.
	const shots = Array.isArray(answer.shots) ? answer.shots.filter((shot): shot is ShotListItem => shot !== null) : []
	const ops = shotsToCanvasOps(shots)
	if (ops.length === 0) throw new Failure(reason('noShots'))
	const title = typeof answer.title === 'string' ? answer.title.trim() : ''
	return { title: title || request.prompt, ops }
}
