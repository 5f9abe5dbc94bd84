// @vitest-environment jsdom
import { act, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { ProviderLoginBanner } from './ProviderLoginBanner'

test('whoever signs in at one site after the other has all tried again that waited for it', async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	const retried: string[] = []
	const accounts: Record<string, object[]> = {}
	const main = answerPages({
		providers: {
			list: () => ['doubao-web', 'qwen-web'].map((id) => ({ id })) as never,
			session: { overview: () => ({ accounts, signingIn: {} }) as never },
		},
		jobs: {
			get: (id) => ({ id, status: 'failed' }) as never,
			retry: (id) => ({ success: retried.push(id) > 0 }),
		},
	})
	render(<ProviderLoginBanner />, { wrapper: LocaleProvider })
	const fail = (providerId: string, jobId: string) => main.push('provider:needs-login', { providerId, jobId })
	act(() => {
		fail('doubao-web', '1')
		fail('qwen-web', '2')
		// Joins job 1 in one entry and moves that entry to the end, so the banner asks for this
		// site while job 2 waits alone.
		fail('doubao-web', '3')
	})
	const signInAt = async (providerId: string, account = {}) => {
		// `overview` hands out this same object, so it must be filled before the push makes the
		// banner ask.
		accounts[providerId] = [{ status: 'logged_in', ...account }]
		await act(async () => main.push('provider:sessions-changed', undefined))
	}
	await signInAt('doubao-web')
	await vi.waitFor(() => expect(retried).toEqual(['1', '3']))
	expect(screen.getByRole('status').textContent).toContain('Qwen')
	// A parked account still settles its entry, because only `status` and `disabled` decide
	// whether a retry may succeed.
	await signInAt('qwen-web', { parked: ['image'], parkedUntil: 1 })
	await vi.waitFor(() => expect(retried).toEqual(['1', '3', '2']))
	expect(screen.queryByRole('status')).toBeNull()

	act(() => fail('doubao-web', '4'))
	// Another job fails before the page has drawn the first change.
	await act(async () => {
		// The account is still signed in, so this starts a check for job 4 while job 5 adds its
		// own entry. The check must take its entry out of the newest list, or job 5 would be lost.
		main.push('provider:sessions-changed', undefined)
		fail('yuanbao-web', '5')
		await vi.waitFor(() => expect(retried.at(-1)).toBe('4'))
	})
	expect(screen.getByRole('status').textContent).toContain('Yuanbao')
})
