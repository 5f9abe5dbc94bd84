// @vitest-environment jsdom
import { render } from '@testing-library/react'
import { expect, test } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { ProviderCatalog } from '../catalog'
import { KeyField } from './KeyField'

// Renders `KeyField` for catalog entries picked by their address, and looks for the vendor's host
// in the text, because the link to the key page names its host there.
test('keys are fetched at the vendor that has the address', () => {
	answerPages({ secrets: { status: () => ({ encrypted: true, backend: null }) } })
	const linked = (address: string) =>
		ProviderCatalog.filter(({ apiHost }) => apiHost === address).map((provider) => {
			const { container } = render(<KeyField provider={provider} />, { wrapper: LocaleProvider })
			return /platform\.openai\.com/.test(container.textContent ?? '')
		})
	// One result comes back per matching entry, so this also requires that exactly one entry has
	// the address. The set below accepts any number of entries except none, as long as no link
	// shows.
	expect(linked('https://api.openai.com/v1')).toEqual([true])
	expect(new Set(linked(''))).toEqual(new Set([false]))
})
