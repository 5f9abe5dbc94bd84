/*
 * Starts the page: asks the server for the state, shows the entrance or the content, and renders
 * the form that belongs to the path.
 */
import { createRoot } from 'react-dom/client'
import { Bilibili } from './Bilibili'
import { Douyin } from './Douyin'
import { Rednote } from './Rednote'
import { ask, type SiteState } from './site'

const FORMS: Record<string, typeof Douyin> = {
	'/creator-micro/content/upload': Douyin,
	'/platform/upload/video/frame': Bilibili,
	'/publish/publish': Rednote,
}

navigator.serviceWorker?.register('/worker.js')
const state = await ask<SiteState>('/state')
const find = (selector: string) => document.querySelector<HTMLInputElement>(selector)

find('#login')?.addEventListener('click', async () => {
	await ask('/login', { name: find('#name')?.value })
	location.reload()
})
const Form = FORMS[location.pathname]
find(state.isSignedIn ? '#chat' : '#entrance')!.hidden = false
if (state.isSignedIn && Form) createRoot(find('#chat')!).render(<Form {...state} />)
const { lacks } = state
if (lacks) {
	// React adds elements later and may add them again, so the lacking one is removed after each
	// change instead of once.
	new MutationObserver(() => document.querySelector(lacks)?.remove()).observe(document.body, {
		childList: true,
		subtree: true,
	})
}
