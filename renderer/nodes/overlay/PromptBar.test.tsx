// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { CanvasEdge, NodeData } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { setBoard } from '../../canvas/store'
import { LocaleProvider } from '../../core/locale'
import { type KnownProvider, useRunners } from '../../core/runners'
import { registerNodes } from '..'
import { PromptBar } from './PromptBar'
import { changePrompt } from './promptState'

registerNodes()
afterEach(cleanup)

const node = (id: string, type: string, data: NodeData = {}) => {
	return { id, type, label: id, x: 0, y: 0, width: 180, height: 180, layerId: 'l', data }
}

// Two nodes with different ids share the label "Picture 1", so they are expected as one name with
// ×2. "Picture 2" has an image already and "Picture 3" has a job under way, so neither may be
// named. The voice counts for a video but not for an image, and the empty song and prompt nodes
// for neither.
test.each([
	['video', 'Picture 1 ×2, Voice'],
	['image', 'Picture 1 ×2'],
])('who could bring something and has nothing yet is named by the bar of this type: %s', (type, names) => {
	localStorage.setItem('vellora:locale', 'en-US')
	// Without a known price the bar shows no estimate, so the test needs no real costs.
	answerPages({ jobs: { estimateCost: () => ({ priced: false, reason: 'unknown-model' }) } })
	const sources = [
		node('Picture 1', 'image'),
		{ ...node('another', 'image'), label: 'Picture 1' },
		node('Picture 2', 'image', { imageUrl: 'cat.png' }),
		node('Picture 3', 'image', { status: 'active', jobId: 'j' }),
		node('Voice', 'audio'),
		node('Song', 'gen_music'),
		node('Words', 'prompt'),
	]
	const target = node('target', type)
	const edges = sources.map(({ id }) => ({ id, sourceId: id, targetId: 'target' }) as CanvasEdge)
	setBoard({ nodes: [...sources, target], edges })
	render(<PromptBar node={target} />, { wrapper: LocaleProvider })
	expect(screen.getByText(`Nothing in it yet: ${names}`)).toBeTruthy()
})

test('the bar says for whom nothing is connected, once nothing else is to come', () => {
	localStorage.setItem('vellora:locale', 'en-US')
	answerPages({ jobs: { estimateCost: () => ({ priced: false, reason: 'unknown-model' }) } })
	const panel = node('panel', 'image', { prompt: '@Image1 looks at @Image3 and @Image12, @Image3 at @Image2' })
	const cast = [node('Otto', 'image', { imageUrl: 'otto.png' }), node('Rex', 'image')]
	// A function, because the query has to run again after the board changes.
	const missing = () => screen.queryByText('Nothing is connected for @Image3, @Image12, @Image2')
	const wires = cast.map(({ id }) => ({ id, sourceId: id, targetId: 'panel' }) as CanvasEdge)
	setBoard({ nodes: [...cast, panel], edges: wires })
	render(<PromptBar node={panel} />, { wrapper: LocaleProvider })
	expect(missing()).toBeNull()
	// Cutting the second wire removes Rex, who has no picture. While he was wired, the hint about
	// empty sources took the place of this one.
	act(() => setBoard({ edges: wires.slice(0, 1) }))
	expect(missing()).toBeTruthy()
})

test.each([
	['fal', true],
	['plugin-vendor', false],
])('a model made from a picture by %s goes by that alone: %s', (type, isAlone) => {
	localStorage.setItem('vellora:locale', 'en-US')
	// A picture and a text together are what can make the bar say that the text is left out.
	const toy = node('toy', 'model3d', { refFileIds: ['toy.png'], prompt: 'With a scarf' })
	useRunners.setState({
		providers: [{ id: 'p', type, enabled: true, models: [] as object[], tasks: [] as string[] } as KnownProvider],
		routes: { 'image-to-3d': { providerId: 'p', modelId: 'm' } },
	})
	setBoard({ nodes: [toy], edges: [] })
	render(<PromptBar node={toy} />, { wrapper: LocaleProvider })
	expect(screen.queryByText(/^Made from the picture alone/) !== null).toBe(isAlone)
})

test('what comes late takes the keyboard neither from who writes elsewhere by now, nor for a node out of view', async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	// Replaced by the `resolve` of the pending request, so the test decides when the translation
	// arrives.
	let translate = (_: { text: string; model: string }) => {}
	answerPages({ ai: { generateText: () => new Promise((resolve) => (translate = resolve)) } })
	const text = node('text', 'prompt')
	setBoard({ nodes: [text], edges: [] })
	changePrompt('text', { draft: '猫' })
	render(
		<>
			<input />
			<PromptBar node={text} />
		</>,
		{ wrapper: LocaleProvider },
	)
	fireEvent.click(screen.getByLabelText('Translate prompt to English'))
	const elsewhere = document.querySelector('input')!
	// The focus leaves before the answer comes, so the translation has to reach the field by way
	// of the stored draft.
	elsewhere.focus()
	translate({ text: 'A cat', model: 'm' })
	await screen.findByDisplayValue('A cat')
	// Each call passes a new notice object, so the effect that depends on the notice runs again.
	const fail = () => act(() => changePrompt('text', { notice: { text: 'No', isError: true } }))
	fail()
	expect(document.activeElement).toBe(elsewhere)

	elsewhere.blur()
	const bar = document.querySelector('.below-node')!
	// After the blur the body has the focus, which alone would let the bar take it. Only this
	// attribute forbids it now.
	bar.toggleAttribute('data-node-is-away', true)
	fail()
	expect(document.activeElement).toBe(document.body)
	bar.toggleAttribute('data-node-is-away', false)
	fail()
	expect(document.activeElement?.tagName).toBe('TEXTAREA')
})
