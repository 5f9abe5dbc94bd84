/*
 * Runs the extraction from end to end: files go into the assets folder, web pages come from a
 * local server, and the resulting text and format are compared. PDF, Word, HTML and Final Draft
 * readers run through `options` in this thread. The last two tests call the cleaning functions for
 * PDF text directly.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import JSZip from 'jszip'
import { fetch } from 'undici'
import { expect, onTestFinished, test } from 'vitest'
import { assetsDir } from '../../core/paths'
import { extractDocumentText } from './extractDocumentText'
import { readDocument } from './readDocument'
import { unifyRadicals } from './unifyRadicals'
import { withoutPageNumbers } from './withoutPageNumbers'

/** Reads documents in this thread, because the worker thread needs the built app. */
const options = { read: readDocument }

/**
 * The file lies directly in `assetsDir`, while the address names a folder that was never created
 * there. So reading it works only if the file is found by the last part of the address.
 */
function asset(name: string, content: string | Uint8Array): string {
	mkdirSync(assetsDir, { recursive: true })
	writeFileSync(join(assetsDir, name), content)
	return `vellora-asset://some/folder/${encodeURIComponent(name)}`
}

const GBK = Buffer.from([0xc4, 0xda, 0xbe, 0xb0]) // "内景" in GBK.

// No case here passes `options`, because each of them ends before `read` would be called.
test('plain texts are read as they are, whoever wrote them', async () => {
	// The spaces stay, and the empty `url` counts as not given.
	expect(await extractDocumentText({ rawText: ' a ', url: '' })).toEqual({ text: ' a ', format: 'text' })
	expect(await extractDocumentText({ assetUrl: asset('a.MD', '# 一') })).toEqual({ text: '# 一', format: 'md' })
	// These bytes aren't valid UTF-8, so `decodeText` falls back to its second encoding.
	expect(await extractDocumentText({ assetUrl: asset('b.txt', GBK) })).toEqual({ text: '内景', format: 'txt' })
	await expect(extractDocumentText({ assetUrl: asset('c.odt', '') })).rejects.toThrow('".odt" document parsing is not')
	await expect(extractDocumentText({ assetUrl: 'vellora-asset://x/%' })).rejects.toThrow('Invalid request input')
})

test('a Word file keeps its lines, those within paragraphs too', async () => {
	const zip = new JSZip()
	const word = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main'
	const run = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`
	// The first paragraph has a break and then two runs that belong to one line. The break must
	// give one `\n`, the border between the runs nothing, and the end of the paragraph an empty
	// line.
	const body = `<w:p>${run('INT. A')}<w:r><w:br/></w:r>${run('She &amp; ')}${run('he.')}</w:p><w:p>${run('EXT. B')}</w:p>`
	zip.file('word/document.xml', `<w:document xmlns:w="${word}"><w:body>${body}</w:body></w:document>`)
	const assetUrl = asset('a.docx', await zip.generateAsync({ type: 'uint8array' }))
	expect(await extractDocumentText({ assetUrl }, options)).toEqual({
		text: 'INT. A\nShe & he.\n\nEXT. B',
		format: 'docx',
	})
})

test('a Final Draft file is read as its pages show it, without notes and summaries', async () => {
	// Makes the paragraphs that must not appear in the result: those of the summary, the note and
	// the title page.
	const say = (text: string) => `<Paragraph><Text>${text}</Text></Paragraph>`
	// A `|` splits the text into two `Text` elements, as a change of style does. `He &amp; | I?`
	// becomes `He & ` and ` I?`, which joined have two spaces between them.
	const line = (type: string, text: string, more = '') =>
		`<Paragraph Type="${type}">${more}<Text>${text.replace('|', '</Text><Text Style="Bold">')}</Text></Paragraph>`
	const spoken = [line('Character', 'MARA'), line('Parenthetical', '(low)'), line('Dialogue', 'He &amp; | I?')].join('')
	// The paragraph around `DualDialogue` has no `Text` child of its own, so it adds no line. The
	// paragraphs inside it are read in their order.
	const script = [
		line('Scene Heading', 'INT. A', `<SceneProperties><Summary>${say('INT. SUMMARY')}</Summary></SceneProperties>`),
		line('Action', 'Rain.', `<ScriptNote>${say('INT. NOTE')}</ScriptNote>`),
		`<Paragraph><DualDialogue>${spoken}${line('Character', 'JON')}${line('Dialogue', 'No.')}</DualDialogue></Paragraph>`,
		line('Scene Heading', 'EXT. B'),
	]
	const file = `<?xml version="1.0" encoding="UTF-8" standalone="no" ?>
		<FinalDraft DocumentType="Script" Template="No" Version="5"><Content>${script.join('\n')}</Content>
		<TitlePage><Content>${say('A FILM')}</Content></TitlePage></FinalDraft>`
	// The name ends in `.txt`, so the `<FinalDraft` tag near the beginning is what selects the
	// reader. The format still names the file's extension.
	expect(await extractDocumentText({ assetUrl: asset('film.txt', file) }, options)).toEqual({
		text: 'INT. A\n\nRain.\n\nMARA\n(low)\nHe &  I?\n\nJON\nNo.\n\nEXT. B',
		format: 'txt',
	})
})

test('web pages are read line by line, in their own encoding; what is no page is refused', async () => {
	// The markup is plain ASCII, so the two GBK bytes pairs that the server appends are the only
	// part that needs the `meta` charset.
	const page = `<meta charset=gbk><script>no()</script><style>a{}</style><div>INT.&nbsp;A<br>one
		two</div><div><b>EXT</b>. B</div><pre>x\n y</pre>`
	const server = createServer(({ url, headers }, response) => {
		if (url === '/page') response.setHeader('content-type', 'text/html').end(Buffer.concat([Buffer.from(page), GBK]))
		else if (url === '/text') response.setHeader('content-type', 'text/plain; charset=utf-8').end('a\nb <c>')
		else response.writeHead(404).end(headers['user-agent'])
	}).listen(0, '127.0.0.1')
	// Port 0 lets the system choose a free port, which is known only once the server listens.
	await new Promise((resolve) => server.once('listening', resolve))
	onTestFinished(() => void server.close())
	const { port } = server.address() as AddressInfo
	// Requests go to a made-up public host, and the address is changed only here, at the moment of
	// sending. The `dispatcher` is left out, so undici connects with its default one.
	const send = ((url: string, { dispatcher: _, ...request }: { dispatcher?: unknown }) =>
		fetch(url.replace('http://site.test', `http://127.0.0.1:${port}`), request)) as typeof fetch
	const load = (path: string) => extractDocumentText({ url: `http://site.test${path}` }, { ...options, fetch: send })

	expect(await load('/page')).toEqual({ text: 'INT. A\none two\n\nEXT. B\n\nx\ny\n内景', format: 'url' })
	expect(await load('/text')).toEqual({ text: 'a\nb <c>', format: 'url' })
	// With an `Error` object the whole message is compared, while a string would match a part of
	// it.
	await expect(load('/gone')).rejects.toThrow(new Error('Failed to fetch URL: HTTP 404 Not Found'))
	// Without `send`, the local address itself has to be refused.
	await expect(extractDocumentText({ url: 'http://localhost/' })).rejects.toThrow('not to the public web')
})

test('radicals become the characters that they look like, and nothing else changes', () => {
	// `①` and the wide letters would change if the whole text were normalized with NFKC. They must
	// stay, because only the ranges of radicals are replaced.
	expect(unifyRadicals('第⼀集 ⻔⼝ ①ｆｕｌｌ')).toBe('第一集 门口 ①ｆｕｌｌ')
})

test('a long row of spaces in a document holds nothing up', () => {
	// The `1` looks like the start of a page number and the `x` rules it out, so the pattern has
	// to give back all the spaces. Neighbouring repeats that both match spaces would try each way
	// of dividing them, which is about 300,000 squared steps.
	const page = `1${' '.repeat(300_000)}x`
	expect(withoutPageNumbers([page])).toEqual([page])
})
