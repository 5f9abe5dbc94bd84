/*
 * Lets pages read and complete the onboarding state, seed the sample canvas and try a local model.
 * The two actions that can throw on the way, seeding and the trial, run inside `wrapped`.
 */
import * as z from 'zod'
import { wrapped } from '../../core/errors'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { reportSignupPromptEvent } from '../telemetry/reportFunnel'
import { probeLocalOllama, tryLocalOllamaGeneration } from './localOllama'
import { completeOnboarding, readOnboardingState } from './onboardingStore'
import { seedSampleCanvas } from './sampleCanvas'

const LocalTrial = z.object({ model: z.string().min(1).max(200), prompt: z.string().min(1).max(2000) })

/**
 * Both fields may be missing: `seedSampleCanvas` then takes the active canvas and `zh-CN`.
 */
const Sample = z.object({
	canvasId: z.string().min(1).optional(),
	locale: z.enum(['zh-CN', 'en-US']).optional(),
})

/**
 * Neither Ollama procedure passes on a base URL, so pages can't choose the server that is asked.
 */
export const onboardingRouter = {
	getState: validatedProcedure(z.object({}), readOnboardingState),
	complete: validatedProcedure(z.object({}), completeOnboarding),
	signupPromptShown: validatedProcedure(z.object({}), () => reportSignupPromptEvent('desktop_signup_prompt_shown')),
	seedSampleCanvas: validatedProcedure(Sample, ({ canvasId, locale }) =>
		wrapped(() => seedSampleCanvas(canvasId, locale)),
	),
	probeOllama: invokeProcedure(() => probeLocalOllama()),
	tryOllamaGeneration: validatedProcedure(LocalTrial, (trial) => wrapped(() => tryLocalOllamaGeneration(trial))),
}
