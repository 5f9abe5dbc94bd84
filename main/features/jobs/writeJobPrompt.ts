import { buildSkillPipeline, runSkillPipeline, type SkillStepInput } from '#skills'
import { filledText, type JobInput, numberOf, textsOf } from './jobInput'

const MODALITY_BY_JOB_TYPE: Record<string, SkillStepInput['modality']> = {
	image_gen: 'image',
	video_gen: 'video',
	audio_gen: 'audio',
	music_gen: 'music',
	threed_gen: '3d',
}

/**
 * The job's input with the final prompt for the vendor. The chosen skills rewrite the prompt, then `styleLine` is added
 * unchanged. The prompt as it was before stays in `typedPrompt`.
 */
export async function writeJobPrompt(type: string, { styleLine, ...written }: JobInput): Promise<JobInput> {
	const typedPrompt = filledText(written.prompt)
	const input: JobInput = { ...(await applySkills(type, written)), ...(typedPrompt && { typedPrompt }) }
	return filledText(styleLine) ? { ...input, prompt: `${String(input.prompt).trim()}\n${styleLine}`.trim() } : input
}

async function applySkills(type: string, input: JobInput): Promise<JobInput> {
	const prompt = filledText(input.prompt)
	const modality = MODALITY_BY_JOB_TYPE[type] ?? 'video'
	const asked = {
		skills: textsOf(input.skills),
		skillOptions: input.skillOptions as Record<string, Record<string, unknown>> | undefined,
		durationSec: numberOf(input.durationSec),
	}
	const { pipeline, appliedSkills } = buildSkillPipeline(asked, modality)
	if (appliedSkills.length === 0 || !prompt) return input
	const rewritten = await runSkillPipeline({ prompt, modality }, pipeline)
	return { ...input, prompt: rewritten.prompt, appliedSkills }
}
