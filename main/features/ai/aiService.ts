import { type TextResult, textAdapterFor } from '#ai'
import { type CanvasOp, reason } from '#shared'
import { buildSkillPipeline, runSkillPipeline } from '#skills'
import { chooseModel } from '../providers/chooseModel'
import { resolveProviderContext } from '../providers/providerContext'
import { outputLimitOf } from '../providers/store'
import { extractJson, stripThinking } from './jsonExtract'
import type { GraphGeneration, TextGeneration } from './requests'
import { SHOT_LIST_SYSTEM_PROMPT, type ShotListItem, shotsToCanvasOps } from './shotGraph'

export interface GeneratedText extends TextResult {
	/** The model that wrote it. */
	model: string
}

export async function generateText(request: TextGeneration): Promise<GeneratedText> {
	const { providerId, model, skills, skillOptions, ...asked } = request
	const chosen = await chooseModel('text', { providerId, modelId: model })
	const adapter = textAdapterFor(await resolveProviderContext(chosen.providerId), chosen.modelId)
	let { prompt = '' } = asked
	if (prompt) {
		const { pipeline } = buildSkillPipeline({ skills, skillOptions })
		prompt = (await runSkillPipeline({ prompt, modality: 'text' }, pipeline)).prompt
	}
	const maxOutputTokens = asked.maxOutputTokens ?? (await outputLimitOf(chosen.providerId, chosen.modelId))
	const { text, ...rest } = await adapter.generate({ ...asked, prompt, maxOutputTokens })
	return { ...rest, text: stripThinking(text).trim(), model: chosen.modelId }
}

/** Has a text model break a brief into shots, as nodes and edges that a board can take in. */
export async function generateGraph(request: GraphGeneration): Promise<{ title: string; ops: CanvasOp[] }> {
	const { providerId, modelId } = await chooseModel('text', { providerId: request.providerId, modelId: request.model })
	const adapter = textAdapterFor(await resolveProviderContext(providerId), modelId)
	const { text } = await adapter.generate({
		system: SHOT_LIST_SYSTEM_PROMPT,
		prompt: `Brief: ${request.prompt}`,
		maxOutputTokens: await outputLimitOf(providerId, modelId),
	})
	const answer = extractJson(text) as { title?: unknown; shots?: unknown } | null
	if (answer === null) throw new Error(reason('noShotList'))
	const shots = Array.isArray(answer.shots) ? answer.shots.filter((shot): shot is ShotListItem => shot !== null) : []
	const ops = shotsToCanvasOps(shots)
	if (ops.length === 0) throw new Error(reason('noShots'))
	const title = typeof answer.title === 'string' ? answer.title.trim() : ''
	return { title: title || request.prompt, ops }
}
