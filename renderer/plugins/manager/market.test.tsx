// @vitest-environment jsdom
import { render } from '@testing-library/react'
import { expect, test } from 'vitest'
import { entryStanding } from './entryStanding'
import Readme from './Readme'

test.each([
	['1.2', '1.2.0', 'current'],
	['1.10.0', '1.9.9', 'outdated'],
	['1.9.9', '1.10.0', 'other'],
	['1.2.3-beta', '1.2.3', 'current'],
	['1.2.3.4', '0.0.1', 'other'],
])('a release %s is to an installed %s: %s', (release, installed, standing) => {
	const manifest = { id: 'a', name: 'A', version: release }
	expect(entryStanding(manifest, { version: installed })).toBe(standing)
})

test('a saved look with the id and version of a theme of the market is not that theme', () => {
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
	expect(innerHTML).not.toMatch(/javascript:|onclick|<script/)
})
