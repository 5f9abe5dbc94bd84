import * as z from 'zod'
import { wrapped } from '../../core/errors'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { reportSignupPromptEvent } from '../telemetry/reportFunnel'
import { probeLocalOllama } from './localOllama'
import { completeOnboarding, readOnboardingState } from './onboardingStore'
import { seedSampleCanvas } from './sampleCanvas'

export const onboardingRouter = {
	getState: validatedProcedure(z.object({}), readOnboardingState),
	complete: validatedProcedure(z.object({}), completeOnboarding),
	signupPromptShown: validatedProcedure(z.object({}), () => reportSignupPromptEvent('desktop_signup_prompt_shown')),
	seedSampleCanvas: validatedProcedure(z.object({ canvasId: z.string().min(1).optional() }), ({ canvasId }) =>
		wrapped(() => seedSampleCanvas(canvasId)),
	),
	probeOllama: invokeProcedure(() => probeLocalOllama()),
}
