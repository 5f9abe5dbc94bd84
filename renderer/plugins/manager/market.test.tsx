// @vitest-environment jsdom
import { act, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { PluginManifest, RegistryEntry } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { entryStanding } from './entryStanding'
import { ThemesTab } from './MarketplaceTab'
import Readme from './Readme'

// Neither side has an integrity here, so 1.2 and 1.2.0, which compare as equal, count as current.
// The four-part version must not compare as newer, even against 0.0.1.
test.each([
	['1.2', '1.2.0', 'current'],
	['1.10.0', '1.9.9', 'outdated'],
	['1.9.9', '1.10.0', 'other'],
	['1.2.0', '1.2.0-beta.1', 'outdated'],
	['1.2.0-beta.1', '1.2.0', 'other'],
	['1.2.3.4', '0.0.1', 'other'],
])('a release %s is to an installed %s: %s', (release, installed, standing) => {
	const manifest = { id: 'a', name: 'A', version: release }
	expect(entryStanding(manifest, { version: installed })).toBe(standing)
})

test('a saved look with the id and version of a theme of the market is not that theme', () => {
	// The release has no integrity while the installed copy has one, so equal versions alone don't
	// make it current.
	const theme = { id: 'midnight', name: 'Midnight', version: '1.0.0' }
	expect(entryStanding(theme, { version: '1.0.0', integrity: 'abc' })).toBe('other')
})

const repo = 'https://github.com/mei/night'
test.each([
	['<p align="center"><img src="./logo.png" width="90"></p>', `src="${repo}/raw/HEAD/logo.png"></p>`],
	[`![a](${repo}/blob/main/a.png)`, `src="${repo}/raw/main/a.png"`],
	['![a badge](http://example.com/a.svg)', '<span>a badge</span>'],
	['[docs](/docs/a.md)', `href="${repo}/blob/HEAD/docs/a.md"`],
	['[usage](#usage)', `href="${repo}#usage"`],
	['<a href="javascript:alert(1)" onclick="alert(1)">x</a><script>alert(1)</script>!', '>x</a>!'],
])('in a README, %s becomes %s', (text, expected) => {
	const { innerHTML } = render(<Readme repo="mei/night" text={text} />).container
	expect(innerHTML).toContain(expected)
	// Holds for every case, not just for the one with the script.
	expect(innerHTML).not.toMatch(/javascript:|onclick|<script/)
})

test('the themes tab asks an empty market again, and waits for what its entries turn out to be', async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	let entries: RegistryEntry[] = []
	// Replaced as soon as the promise below is created, so the test decides when the release
	// arrives.
	let tell = (_release: PluginManifest) => {}
	const release = new Promise<PluginManifest>((resolve) => {
		tell = resolve
	})
	// list reads the variable at each call, so entries assigned later are found by the next
	// request.
	answerPages({
		marketplace: { list: () => entries, releaseManifest: () => release, downloadCount: () => 0 },
		plugins: { discoverExternal: () => [], listEnabled: () => [], listFaults: () => [] },
	})
	const { rerender } = render(<ThemesTab isShown />, { wrapper: LocaleProvider })
	await screen.findByText(/empty or unreachable/)

	// Set before the tab is shown again, because loadMarket asks for the list again only while it
	// has no entries.
	entries = [{ id: 'night', name: 'Night', author: 'Mei', repo: 'mei/night' }]
	rerender(<ThemesTab isShown={false} />)
	rerender(<ThemesTab isShown />)
	// Lets the list's answer settle while the release is still pending.
	await act(() => new Promise((resolve) => setTimeout(resolve)))
	// The entry must not appear yet, since only its release tells whether it is a theme, but the
	// loading text must.
	expect([screen.queryByText('Night'), screen.queryByText(/^Loading/)]).toEqual([null, expect.anything()])
	// Answers are stored 100 ms after the first one arrives, so the name has to be waited for.
	tell({ id: 'night', name: 'Night', version: '1.0.0', theme: { files: ['night.json'] } })
	await screen.findByText('Night')
})
