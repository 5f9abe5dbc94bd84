/*
 * Builds one step for each chosen skill, runs the prompt through them and returns a copy of the
 * input with the new prompt. The skills used are noted in `appliedSkills`.
 */
import { buildSkillStep, runSkillPipeline, type SkillStepInput } from '#skills'

const MODALITY_BY_JOB_TYPE: Record<string, SkillStepInput['modality']> = {
	image_gen: 'image',
	video_gen: 'video',
	audio_gen: 'audio',
	music_gen: 'music',
	threed_gen: '3d',
}

/** The job's input with its prompt as the chosen skills rewrite it. */
export async function applyJobSkills(type: string, input: Record<string, unknown>): Promise<Record<string, unknown>> {
	const { prompt, skills, skillOptions } = input
	// Without skills or a prompt, the same object comes back, without `appliedSkills`.
	if (!Array.isArray(skills) || skills.length === 0 || typeof prompt !== 'string' || prompt === '') return input
	const optionsOf = (skillOptions ?? {}) as Record<string, Record<string, unknown> | undefined>
	const steps = skills.map((id) => buildSkillStep(String(id), optionsOf[id]))
	// A job type that isn't in the table counts as video.
	const rewritten = await runSkillPipeline({ prompt, modality: MODALITY_BY_JOB_TYPE[type] ?? 'video' }, steps)
	return { ...input, prompt: rewritten.prompt, appliedSkills: skills }
}
