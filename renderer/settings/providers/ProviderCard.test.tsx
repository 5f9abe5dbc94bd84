// @vitest-environment jsdom
import { fireEvent, render, within } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { LocaleProvider } from '../../core/locale'
import type { ProviderEntry } from '../catalog'
import { ProviderCard } from './ProviderCard'

// Each row holds the end of the test's title, the properties that differ from the basic provider,
// and whether the card should ask to be opened.
test.each([
	['asks for a key that is missing', { type: 'minimax', hasKey: false }, true],
	['asks for a sign-in that is missing', { type: 'doubao-web', hasKey: false }, true],
	['stays shut with its key', { type: 'minimax', hasKey: true }, false],
	['stays shut where none is needed', { type: 'ollama', hasKey: false }, false],
])('a provider that is switched on %s', (_what, differing, opens) => {
	// The provider starts switched off, because the card only asks for what is missing when it is
	// being switched on.
	const provider = { id: 'one', name: 'One', enabled: false, isSystem: true, models: [], ...differing }
	const setOpenIds = vi.fn()
	const { container } = render(
		<ProviderCard
			provider={provider as never as ProviderEntry}
			account={undefined}
			isOpen={false}
			setOpenIds={setOpenIds}
		/>,
		{ wrapper: LocaleProvider },
	)
	fireEvent.click(within(container).getByRole('switch'))
	// The open state belongs to the parent, so a request to open shows up as one call of
	// `setOpenIds`. The mock changes nothing, and the card stays shut in the test.
	expect(setOpenIds).toHaveBeenCalledTimes(opens ? 1 : 0)
})
