// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { CanvasNode, PluginManifest } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { UnknownBody } from './UnknownBody'

afterEach(cleanup)

const manifest: PluginManifest = { id: 'demo', name: 'Demo', version: '1.0.0' }
/**
 * The part of `type` before the colon has to equal the id in `manifest`, because `UnknownBody`
 * looks the plugin up by it.
 */
const node = {
	...{ id: 'n', type: 'demo:picture', label: 'Harbour', description: 'Made by the demo' },
	...{ x: 0, y: 0, width: 280, height: 280, data: { imageUrl: 'https://a.example/harbour.png' } },
} as CanvasNode

// `found: null` is an answer, which says that there is no manifest, so the text falls back on the
// id `demo`. With `undefined` the question would count as still open, and the description would
// show.
test.each([
	{
		plugin: 'enabled, and still to load',
		enabled: [{ id: 'demo', manifest }],
		found: manifest,
		says: 'Made by the demo',
	},
	{ plugin: 'disabled', enabled: [], found: manifest, says: 'Needs the plugin Demo' },
	{ plugin: 'not installed', enabled: [], found: null, says: 'Needs the plugin demo' },
])('the node of a plugin that is $plugin shows its picture, and says "$says"', async ({ enabled, found, says }) => {
	localStorage.setItem('vellora:locale', 'en-US')
	const { asked } = answerPages({ plugins: { listEnabled: () => enabled, getManifest: () => found } })
	const { container } = render(
		<LocaleProvider>
			<UnknownBody node={node} />
		</LocaleProvider>,
	)
	// The description also shows while the answers are pending, so without this wait the first
	// case could pass before the plugins were asked for.
	await expect.poll(() => asked).toEqual(['plugins.listEnabled', 'plugins.getManifest'])
	await screen.findByText(says)
	expect(container.querySelector('img')?.src).toContain('harbour.png')
})
