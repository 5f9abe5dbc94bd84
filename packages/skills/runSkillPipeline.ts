import type { SkillContext, SkillStep, SkillStepInput, SkillStepResult } from './skill'

/** Runs the steps in their order, each on what the one before has made of the prompt. */
export async function runSkillPipeline(input: SkillStepInput, steps: readonly SkillStep[]): Promise<SkillStepResult> {
	let { prompt, ctx } = input
	for (const step of steps) {
		const result = await step({ ...input, prompt, ctx })
		prompt = result.prompt
		if (result.ctx) ctx = withoutCleared({ ...ctx, ...result.ctx })
	}
	return { prompt, ctx }
}

const withoutCleared = (ctx: SkillContext): SkillContext =>
	Object.fromEntries(Object.entries(ctx).filter(([, value]) => value !== undefined))
