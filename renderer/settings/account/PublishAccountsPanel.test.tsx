// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PublishAccount } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { PublishAccountsPanel } from './PublishAccountsPanel'

/**
 * The cast lets the fixture carry only some of the fields of a `PublishAccount`.
 */
const account = { id: 'a', platform: 'douyin', label: 'Main', tags: ['film'], status: 'logged_in' } as PublishAccount
const tag = { name: 'film', color: '#0052cc', onColor: '#ffffff', auto: true, description: 'Ours' }
const open = vi.fn(async (_request: object) => ({ accountId: 'b' }))
const update = vi.fn(async (_request: object) => account)
const describe = vi.fn(async (_request: object) => ({}))
let pages: ReturnType<typeof answerPages>

const field = (name: string) => screen.getByLabelText<HTMLInputElement>(name)
const write = (name: string, value: string) => fireEvent.change(field(name), { target: { value } })
/**
 * The async `act` waits for the promises that the click starts, so tests can check results right
 * after `press`. `hidden: true` also finds buttons outside the accessibility tree.
 */
const press = (name: string) =>
	act(async () => void fireEvent.click(screen.getByRole('button', { name, hidden: true })))
const key = (name: string, key: string) => act(async () => void fireEvent.keyDown(field(name), { key }))

beforeEach(async () => {
	// Set before the render, because the tests look up fields and buttons by their English labels.
	localStorage.setItem('vellora:locale', 'en-US')
	const adapter = { key: 'douyin:video', platform: 'douyin', kind: 'video', homeUrl: '', hasLoginCheck: true } as const
	pages = answerPages({
		publish: {
			accounts: { list: () => [account], update },
			adapters: () => [adapter],
			tags: { list: () => [tag], setDescription: describe },
			login: { open },
		},
	})
	// The mocks live for the whole module, so calls left by an earlier test would break the
	// `not.toHaveBeenCalled` checks. Their implementations stay.
	vi.clearAllMocks()
	await act(async () => {
		render(
			<LocaleProvider>
				<PublishAccountsPanel />
			</LocaleProvider>,
		)
	})
})
afterEach(cleanup)

test('an account without a name is called as its platform; a refusal keeps what was typed and says why', async () => {
	// The full-width comma separates tags as the plain one does; blanks are trimmed and empty
	// parts dropped, so this text gives `film` and `food`.
	write('Tags (comma separated)', ' film，food,, ')
	// Only the first press is refused; the second gets the default answer of `open`.
	open.mockRejectedValueOnce(new Error('no window'))
	await press('Create and sign in')
	expect(screen.getByText('no window')).toBeTruthy()
	await press('Create and sign in')
	// Nothing was typed as a name, so the platform is the label. The tags arrive although they
	// were typed before the refusal, which proves that the form kept them.
	expect(open).toHaveBeenLastCalledWith({ platform: 'douyin', label: 'douyin', tags: ['film', 'food'] })
	expect(field('Tags (comma separated)').value).toBe('')
})

test('tags are added by their names, and described unless people think better of it', async () => {
	await press('Add tag')
	// Separators alone give no tag, so Enter must not save.
	write('Add tag', ' , ，')
	await key('Add tag', 'Enter')
	expect(update).not.toHaveBeenCalled()
	write('Add tag', 'food')
	await key('Add tag', 'Enter')
	// The whole list is sent: the account's own `film` first, then the new tag.
	expect(update).toHaveBeenCalledWith({ id: 'a', tags: ['film', 'food'] })

	write('Tag description film', 'Theirs')
	// Escape drops the typed text, so the blur that follows has nothing to save.
	await key('Tag description film', 'Escape')
	fireEvent.blur(field('Tag description film'))
	expect(describe).not.toHaveBeenCalled()
	// Blanks differ from the stored `Ours`, so they are saved, and exactly as typed.
	write('Tag description film', '  ')
	await act(async () => void fireEvent.blur(field('Tag description film')))
	expect(describe).toHaveBeenCalledWith({ name: 'film', description: '  ' })
})

test('why a check has failed stands beside its account until one succeeds', async () => {
	const verified = { type: 'account:verified', accountId: 'a', status: 'logged_in' }
	await act(async () => pages.publish('publish.events', { ...verified, error: 'HTTP 500' }))
	expect(screen.getByText('Verification failed: HTTP 500')).toBeTruthy()
	// The same event without `error` is what removes the message.
	await act(async () => pages.publish('publish.events', verified))
	expect(screen.queryByText(/Verification failed/)).toBeNull()
})
