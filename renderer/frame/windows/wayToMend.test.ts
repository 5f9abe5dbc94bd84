// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { reasonText } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { wayToMend } from './wayToMend'

/**
 * Each row turns a reason into the sentence a user would see, hands it to `wayToMend`, runs the
 * function that comes back and compares the request to open a window with the expected place. This
 * sentence serves three rows: alone, with a vendor's words after it, and as the `cause` inside
 * another reason.
 */
const wrongKey = reasonText('wrongKey', { provider: 'My relay' })

// Where no provider is named, it is derived: the api "Gemini image" leads to `Gemini`, and the
// site "Qwen" to `Qwen-web`.
test.each([
	[wrongKey, { tab: 'ai_providers', provider: 'My relay', field: 'key' }],
	[`${wrongKey}: Unauthorized`, { provider: 'My relay' }],
	[reasonText('chainUpstreamFailed', { label: 'Film', job: '4c', cause: wrongKey }), { provider: 'My relay' }],
	[reasonText('needsKey', { api: 'Gemini image' }), { provider: 'Gemini', field: 'key' }],
	[reasonText('accountEmpty', { provider: 'OpenAI' }), { provider: 'OpenAI', field: 'key' }],
	[reasonText('modelGoneForGood', { provider: 'fal', model: 'x' }), { provider: 'fal', field: 'models' }],
	[reasonText('referencesNotPublic', { count: 1 }), { tab: 'cloud_storage' }],
	[reasonText('noAccount', { provider: 'doubao-web' }), { provider: 'doubao-web', field: 'account' }],
	[reasonText('siteNoAccount', { site: 'Qwen' }), { provider: 'Qwen-web', field: 'account' }],
	[reasonText('sessionExpired'), { tab: 'web_accounts' }],
	[reasonText('noModel', { task: 'text', provider: 'fal' }), { tab: 'ai_providers' }],
	[reasonText('switchedOff', { provider: 'Ark' }), { tab: 'ai_providers' }],
	[reasonText('providerGone', { provider: 'other2' }), { tab: 'model_router' }],
	[reasonText('noTextGeneration', { vendor: 'fal' }), { tab: 'model_router' }],
	[reasonText('diskFull', { step: 'write' }), { tab: 'storage' }],
	[reasonText('contentRefused', { provider: 'fal' }), undefined],
	['The vendor says no', undefined],
])('%s leads to %j', (sentence, place) => {
	const open = vi.fn(() => ({ success: true, windowId: 1 }))
	answerPages({ windows: { open } })
	wayToMend(sentence)?.()
	// `toMatchObject` lets a row list only the fields it cares about, but the number of calls must
	// agree, so `undefined` means that no window was opened.
	expect(open.mock.calls).toMatchObject(place ? [[{ role: 'settings', ...place }]] : [])
})
