// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AuthState, PendingSignIn } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { OnboardingGate } from './OnboardingGate'
import type { TourOptions } from './Tour'

const anna = { email: 'anna@example.org', name: 'Anna' }
const signedIn = { signedIn: true, user: anna, pending: null }
const signedOut = { signedIn: false, user: null, pending: null }
/**
 * Lies 541 seconds, or 9 min 1 s, before the file is loaded. A test below expects "1 min left" for
 * it, so this number depends on the time limit that the card counts with.
 */
const waiting = { shortCode: '7F3A-91CE', confirmUrl: 'https://web.test', startedAt: Date.now() - 541_000 }

type SignInState = AuthState & { pending: PendingSignIn | null }

/**
 * Set anew before each test, with the answers for a first start. The tests count on `answer`
 * replacing only the calls it names: one sets `signIn`, then `tell` sets `getState`, and `signIn`
 * must still be there.
 */
let main: ReturnType<typeof answerPages>
/** Sets the state of the main process and tells the page about it. */
const tell = (state: SignInState) =>
	act(async () => {
		// Comes before the pushes, so that a page that asks again because of them gets the new
		// state.
		main.answer({ auth: { getState: () => state } })
		main.push('auth:pending', state.pending)
		main.push('auth:changed', state)
	})

beforeEach(() => {
	// The tests look for English texts, so the language is stored before the page renders.
	localStorage.setItem('vellora:locale', 'en-US')
	main = answerPages({
		onboarding: {
			getState: () => ({ completed: false }),
			complete: () => ({ completed: true }),
			probeOllama: () => ({ present: false, models: [] }),
			seedSampleCanvas: () => ({ seeded: true }),
		},
		auth: { getState: () => signedOut },
		styles: { list: () => [] },
		telemetry: { getConsent: () => null, setConsent: ({ consented }) => ({ consented, deviceId: '', sent: {} }) },
	})
})
afterEach(cleanup)

const open = (options: TourOptions = {}) =>
	act(async () => {
		// Inside an async `act`, so that answers that are ready have arrived before the test looks
		// at the page.
		render(
			<LocaleProvider>
				<OnboardingGate {...options}>the canvas</OnboardingGate>
			</LocaleProvider>,
		)
	})
/**
 * `getByRole` throws unless exactly one button has the name, so each press also checks that.
 */
const press = (name: string) => act(async () => void fireEvent.click(screen.getByRole('button', { name })))
const sees = (text: string) => expect(document.body.textContent).toContain(text)
const seesNot = (text: string) => expect(document.body.textContent).not.toContain(text)

test('a new user is led through the tour, signs in, answers the question and is on the canvas', async () => {
	await open()
	sees('Welcome to Vellora')
	sees('1 / 5')
	// The names are the steps reached. No local model is found, so its step is left out and
	// 'login' is the fourth of five.
	for (const _step of ['sample', 'key', 'login']) await press('Continue')
	sees('4 / 5')
	main.answer({ auth: { signIn: () => signedIn } })
	await press('Sign in')
	// At this push the tour goes from 'login' to 'done' and completes itself, without another
	// press.
	await tell(signedIn)
	expect(main.asked).toContain('onboarding.complete')
	sees('Help improve Vellora')
	await press('Decline')
	expect(main.asked).toContain('telemetry.setConsent')
	sees('the canvas')
	await tell(signedOut)
	sees('Welcome back')
})

test('whoever can’t read the first screen switches its language', async () => {
	await open()
	await press('简体中文')
	sees('欢迎使用 Vellora')
	await press('English (US)')
	sees('Welcome to Vellora')
})

test('Enter alone leads to the sign-in, and a double click goes one step', async () => {
	await open()
	await press('Continue')
	// A `detail` of 2 marks the second click of a double click. It hits "Back" on the new screen,
	// which has to ignore it, or the count would return to 1.
	await act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Back' }), { detail: 2 }))
	sees('2 / 5')
	// The focus chooses the button here. On the second of these screens "Continue" has it because
	// no `openProviderSettings` is passed, which makes that button primary.
	for (const name of ['Show me the canvas', 'Continue', 'Sign in']) {
		expect(document.activeElement?.textContent).toBe(name)
		await act(async () => (document.activeElement as HTMLElement).click())
	}
	expect(main.asked).toContain('auth.signIn')
})

test('whoever skips the tour is no one who comes back', async () => {
	await open()
	await press('Skip tour')
	sees('Sign in to your account')
	seesNot('Welcome back')
})

test('a later start shows nothing but a spinner before the canvas', async () => {
	// Both are replaced when the page asks, and the answers stay open until the test gives them.
	// That way each stage of the start can be looked at.
	let answerConsent = (_consent: boolean) => {}
	let answerAuth = (_state: SignInState) => {}
	main.answer({
		onboarding: { getState: () => ({ completed: true }) },
		auth: { getState: () => new Promise((resolve) => (answerAuth = resolve)) },
		telemetry: { getConsent: () => new Promise((resolve) => (answerConsent = resolve)) },
	})
	await open()
	expect(document.body.textContent).toBe('')
	await act(async () => answerAuth(signedIn))
	expect(document.body.textContent).toBe('')
	// A stored "no" is an answer too, so the question doesn't appear again as it does for `null`.
	await act(async () => answerConsent(false))
	sees('the canvas')
	// The sign-in panel reports itself as soon as it mounts, so this also rules out one that was
	// there only for a moment.
	expect(main.asked).not.toContain('onboarding.signupPromptShown')
})

test('an unreadable consent answer is asked for again', async () => {
	main.answer({
		onboarding: { getState: () => ({ completed: true }) },
		auth: { getState: () => signedIn },
		telemetry: { getConsent: () => Promise.reject(new Error('disk')) },
	})
	await open()
	sees('Help improve Vellora')
})

test('a sign-in that waits shows its code everywhere; cancelled it leaves no error, failed it does', async () => {
	main.answer({ onboarding: { getState: () => ({ completed: true }) } })
	let fail = (_error: unknown) => {}
	main.answer({ auth: { signIn: () => new Promise((_, reject) => (fail = reject)) } })
	await open()
	await tell({ ...signedOut, pending: waiting })
	sees('7F3A-91CE')
	sees('1 min left')
	await press('Sign in')
	// Both failures reject the same call, and only the code tells them apart.
	await act(async () => fail({ code: 'CANCELLED' }))
	await tell(signedOut)
	seesNot('7F3A-91CE')
	seesNot('Retry')
	await press('Sign in')
	await act(async () => fail({ code: 'TIMEOUT' }))
	sees('Retry')
})

test('an answer that was overtaken by an event changes nothing', async () => {
	main.answer({ onboarding: { getState: () => ({ completed: true }) } })
	let answerAuth = (_state: SignInState) => {}
	main.answer({ auth: { getState: () => new Promise((resolve) => (answerAuth = resolve)) } })
	await open()
	await tell(signedIn)
	// The page asked before the push but is answered after it, with an older state. What the push
	// said has to stay.
	await act(async () => answerAuth(signedOut))
	seesNot('Welcome back')
})

test('a local model gets a step once it can answer', async () => {
	main.answer({ onboarding: { probeOllama: () => ({ present: true, models: ['llama3'] }) } })
	const tryOllamaGeneration = vi.fn(() => ({ text: 'I am a llama' }))
	main.answer({ onboarding: { tryOllamaGeneration } })
	await open()
	sees('1 / 6')
	for (const _step of ['sample', 'key', 'ollama']) await press('Continue')
	await press('Run it once')
	expect(tryOllamaGeneration).toHaveBeenCalledWith({ model: 'llama3', prompt: 'Introduce yourself in one sentence.' })
	sees('I am a llama')
	// The model's answer turns "Continue" from outline to primary, and the button made for that
	// takes the focus.
	expect(document.activeElement?.textContent).toBe('Continue')
})
