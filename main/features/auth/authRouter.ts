/*
 * Connects the pages to `authService`, and adds the telemetry of the sign-up prompt and the return
 * to the app's window. `getState` joins the account with a sign-in that is still waiting, so one
 * call gives a page both.
 */
import * as z from 'zod'
import { bringWindowForward } from '../../core/windowManager'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { reportSignupPromptEvent } from '../telemetry/reportFunnel'
import { authService } from './authService'

const SignIn = z.object({ mode: z.enum(['signin', 'signup']).optional(), locale: z.string().optional() })

export const authRouter = {
	getState: validatedProcedure(z.object({}), async () => ({
		...(await authService.getAuthState()),
		pending: authService.getPendingSignIn(),
	})),
	signIn: validatedProcedure(SignIn, async ({ mode, locale }, { senderId }) => {
		if (mode) reportSignupPromptEvent('desktop_signup_prompt_clicked', mode)
		// Throws if the sign-in fails or is cancelled, and then the window stays where it is.
		const state = await authService.startSignIn(mode, locale)
		// The user has approved the sign-in in the browser, so the app's window is behind it.
		bringWindowForward(senderId)
		return state
	}),
	cancelSignIn: invokeProcedure(() => {
		const pending = authService.getPendingSignIn()
		if (!pending) return
		// The pending sign-in doesn't keep its mode, so it is read from the address that
		// `buildConfirmUrl` made.
		const mode = pending.confirmUrl.includes('/signup?') ? 'signup' : 'signin'
		reportSignupPromptEvent('desktop_signup_prompt_dismissed', mode)
		authService.cancelPendingSignIn()
	}),
	openSignInUrl: invokeProcedure(() => authService.reopenSignInBrowser()),
	unlock: invokeProcedure(() => authService.unlockSignIn()),
	signOut: validatedProcedure(z.object({}), () => authService.clearSignIn()),
}
