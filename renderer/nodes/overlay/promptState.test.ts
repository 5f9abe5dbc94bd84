// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import type { CanvasNode } from '#shared'
import { followDrafts, withDraft } from './promptState'

test('a board that is exported from another window has the prompts as they stand now, not those that were sent since', () => {
	onTestFinished(followDrafts())
	const promptWith = (drafts: object) => {
		// The DOM sends `storage` events only to other windows, so this one is dispatched by hand.
		localStorage.setItem('vellora:prompt-drafts', JSON.stringify(drafts))
		window.dispatchEvent(new StorageEvent('storage', { key: 'vellora:prompt-drafts' }))
		return withDraft({ id: 'n', data: { prompt: 'Sent' } } as unknown as CanvasNode).data?.prompt
	}
	expect([promptWith({ n: 'Written' }), promptWith({})]).toEqual(['Written', 'Sent'])
	// `followDrafts` updates `stored` before the state, so the subscriber finds equal drafts and
	// returns early. Writing them back would have set this time.
	expect(localStorage.getItem('vellora:prompt-drafts-at')).toBeNull()
})
