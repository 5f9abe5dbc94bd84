import { buildSkillStep, runSkillPipeline, type SkillStepInput } from '#skills'
import { type JobInput, textOf } from './jobInput'

const MODALITY_BY_JOB_TYPE: Record<string, SkillStepInput['modality']> = {
	image_gen: 'image',
	video_gen: 'video',
	audio_gen: 'audio',
	music_gen: 'music',
	threed_gen: '3d',
}

/** The job's input with its prompt as vendors get it: the chosen skills rewrite what people wrote, never their style. */
export async function writeJobPrompt(type: string, { styleLine, ...written }: JobInput): Promise<JobInput> {
	const input = await applySkills(type, written)
	return textOf(styleLine) ? { ...input, prompt: `${String(input.prompt).trim()}\n${styleLine}`.trim() } : input
}

async function applySkills(type: string, input: JobInput): Promise<JobInput> {
	const { prompt, skills, skillOptions } = input
	if (!Array.isArray(skills) || skills.length === 0 || typeof prompt !== 'string' || prompt === '') return input
	const optionsOf = (skillOptions ?? {}) as Record<string, Record<string, unknown> | undefined>
	const steps = skills.map((id) => buildSkillStep(String(id), optionsOf[id]))
	const rewritten = await runSkillPipeline({ prompt, modality: MODALITY_BY_JOB_TYPE[type] ?? 'video' }, steps)
	return { ...input, prompt: rewritten.prompt, appliedSkills: skills }
}
