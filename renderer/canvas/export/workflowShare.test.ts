/*
 * Runs labels and nodes through the export and checks which parts are left in the shared copy.
 * Most tests go through `toSharedWorkflowFile`, which hands nodes to the redaction. The last one
 * calls `withoutSignatures` directly, to show what that step does by itself.
 */
import { expect, test } from 'vitest'
import type { CanvasNode } from '#shared'
import { withoutSignatures } from './redactForExport'
import { toSharedWorkflowFile } from './workflowShare'

const HIDDEN = '[redacted-path]'

// The fourth case shows that a local path hides the whole text, not just the path itself.
test.each([
	['/home/mei/cat.png', HIDDEN],
	['C:\\Users\\mei\\cat.png', HIDDEN],
	['file:///cat.png', HIDDEN],
	['see (/home/mei/cat.png)', HIDDEN],
	['vellora-asset://asset/cat.png', 'vellora-asset://asset/cat.png'],
	['https://example.com/a/b.png?w=1&design=x', 'https://example.com/a/b.png?w=1&design=x'],
	['16/9, and/or more? Yes', '16/9, and/or more? Yes'],
	['https://b.tos.com/a(1).png?X-Tos-Date=1&X-Tos-Signature=ab', 'https://b.tos.com/a(1).png'],
	['https://b.cos.com/猫.png?q-sign-algorithm=sha1&q-signature=ab', 'https://b.cos.com/猫.png'],
	['https://cdn.com/a.mp4?auth_key=1-0-0-ab', 'https://cdn.com/a.mp4'],
	['![cat](https://b.oss.com/a.png?x=(1)&x-oss-signature=ab), 好', '![cat](https://b.oss.com/a.png), 好'],
	['https://proxy.com/?url=https%3A%2F%2Fb.com%2Fa%3FSignature%3Dab', 'https://proxy.com/'],
])('"%s" is shared as "%s"', (text, shared) => {
	const { nodes } = toSharedWorkflowFile({ nodes: [{ label: text } as CanvasNode], edges: [], layers: [] }, '')
	expect(nodes).toEqual([{ label: shared }])
})

test('a share leaves out secrets and what is selected', () => {
	const data = { apiKey: 'a', 'private-key': 'b', author: 'c', sessionId: 'd', prompt: 'a cat', refs: [{ Token: 'e' }] }
	const node = { id: 'a', selected: true, data } as unknown as CanvasNode
	const workflow = toSharedWorkflowFile({ nodes: [node], edges: [], layers: [] }, 'x'.repeat(130))
	// `exportedAt` holds the current time, so it is left out of this partial comparison.
	expect(workflow).toMatchObject({ version: 1, title: 'x'.repeat(120), edges: [], layers: [] })
	// `refs` keeps its emptied object: a secret key is dropped at any depth reached here, but the
	// list keeps its length.
	expect(workflow.nodes).toEqual([{ id: 'a', data: { prompt: 'a cat', refs: [{}] } }])
})

test('an address whose signature is cut off is known to have ended, so that its owner has it signed anew', () => {
	// The expiry lies over eleven days ahead, yet it goes together with the signature. `token`
	// stays, because this step removes no secrets.
	const data = { fileIds: ['https://b.com/a.png?Signature=ab'], urlExpiresAt: Date.now() + 1e9, token: 'mine' }
	expect(withoutSignatures({ data })).toEqual({ data: { fileIds: ['https://b.com/a.png'], token: 'mine' } })
	// No signature was cut here, so the key stays.
	expect(withoutSignatures({ urlExpiresAt: null })).toEqual({ urlExpiresAt: null })
})
