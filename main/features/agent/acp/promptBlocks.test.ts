/*
 * Checks that files become blocks by their kind, and that the size limit skips single files.
 */
import { expect, test } from 'vitest'
import { buildPromptBlocks } from './promptBlocks'

const file = (name: string, mimeType: string, data = 'AA==') => ({ name, mimeType, data })
const all = { image: true, embeddedContext: true }

test('an agent gets files in the form that it takes, and no more than it can hold', () => {
	const notes = file('/notes.md', 'text/markdown', Buffer.from('猫').toString('base64'))
	// These 19,000,000 characters count as 14,250,000 bytes, so a second such image would exceed
	// the 20,971,520 allowed. It is skipped, but the small one after it still fits.
	const large = file('large.png', 'image/png', 'A'.repeat(19_000_000))
	const files = [notes, file('a.pdf', 'application/pdf'), large, large, file('b.png', 'image/png')]
	expect(buildPromptBlocks('Look', files, all)).toEqual([
		{ type: 'text', text: 'Look' },
		{ type: 'resource', resource: { uri: 'file:///notes.md', mimeType: 'text/markdown', text: '猫' } },
		{ type: 'resource', resource: { uri: 'file:///a.pdf', mimeType: 'application/pdf', blob: 'AA==' } },
		{ type: 'image', mimeType: 'image/png', data: large.data },
		{ type: 'image', mimeType: 'image/png', data: 'AA==' },
	])
	// An empty prompt adds no text block.
	expect(buildPromptBlocks('', [notes, file('b.png', 'image/png')], {})).toEqual([])
})
