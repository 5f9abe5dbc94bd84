/*
 * Checks with hand-made nodes how `collectScriptSources` sorts what is wired into documents, texts
 * and pictures, and how `buildParsePayload` then picks one source and names those left out. The
 * expected names are the Chinese ones, though no test here sets a locale.
 */
import { expect, test } from 'vitest'
import type { CanvasNode } from '#shared'
import { buildParsePayload, collectScriptSources } from './scriptSources'

const wired = (type: string, data: object) => ({ type, data }) as CanvasNode
const doc = (name: string) =>
	wired('prompt', { fileId: name, assetUrl: `vellora-asset://asset/${name}`, fileName: name })
const text = (text: string) => wired('note', { text })
const url = 'vellora-asset://asset/a.pdf'

// Each row holds a title, the typed text, the wired nodes, then the expected payload, chosen
// source and ignored sources. With `a.pdf` and `c` wired, `docs.length - 1` is 1, hence the note
// about one remaining document.
test.each([
	['nothing', '', [text(' '), wired('image', { text: 'x' })], null, null, []],
	[
		'typed text first',
		'typed',
		[doc('a.pdf'), text('b')],
		{ rawText: 'typed' },
		'输入框中的文字',
		['连入的文档', '连入的文本'],
	],
	[
		'then the first document',
		'',
		[text('b'), doc('a.pdf'), doc('c')],
		{ assetUrl: url },
		'文档「a.pdf」',
		['连入的文本', '其余 1 个文档'],
	],
	[
		'a document with a text written over it is that text',
		'',
		[wired('prompt', { ...doc('a.pdf').data, text: 'INT. A', mode: 'display' })],
		{ rawText: 'INT. A' },
		'连入的文本',
		[],
	],
	[
		'one behind the menu is still there',
		'',
		[wired('prompt', { ...doc('a.pdf').data, text: '', mode: 'menu' })],
		{ assetUrl: url },
		'文档「a.pdf」',
		[],
	],
	['then all texts', '', [text('a'), text('b')], { rawText: 'a\n\nb' }, '连入的文本', []],
])('what is parsed: %s', (_, typed, nodes, payload, willParse, ignored) => {
	expect(buildParsePayload(typed, collectScriptSources(nodes))).toMatchObject({ payload, willParse, ignored })
})

test('pictures of the texts become references, and a note says where each one stood', () => {
	const remote = 'HTTPS://example.com/a.png'
	const embedded = 'data:image/png;base64,AAAA'
	// Numbers start at 1 again in each text. `b.png` takes number 2 but becomes no reference, and
	// the repeated `remote` is listed once, with its first `alt`.
	const { texts, images } = collectScriptSources([
		text(`A ![a]( ${remote} "Title" ) B ![b](b.png)`),
		text(`![again](${remote})![c](${embedded})`),
	])
	expect(texts).toEqual([`A [图1: ${remote}] B [图2: b.png]`, `[图1: ${remote}][图2: data:image/png;base64]`])
	expect(images).toEqual([
		{ alt: 'a', url: remote },
		{ alt: 'c', url: embedded },
	])
})
