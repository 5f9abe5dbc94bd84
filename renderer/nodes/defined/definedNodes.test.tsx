// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CanvasNode, JobRecord } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { canvasHostApi } from '../../canvas/host-api/canvasHostApi'
import { NodeBody } from '../../canvas/nodes/NodeBody'
import { NodeOverlay } from '../../canvas/overlays/NodeOverlay'
import { registerNodeBody, registerNodeDef } from '../../canvas/registry/nodeRegistry'
import { nodeById, setNodes, setSelectedNodeIds, useCanvas, useNode, useView } from '../../canvas/store'
import { CallbacksProvider } from '../../canvas/view/CallbacksContext'
import type { CanvasCallbacks } from '../../canvas/view/callbacks'
import { changeNode, changeNodeInPlace, deleteNode } from '../../canvas/workspace/actions/changeBoard'
import { restartHistory, stepBack } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import type { RuntimeContext } from '../../contributions/nodeTypeDef'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { clearPluginNodeUi, registerNodeUi } from '../../contributions/registries/nodeUiContributions'
import { LocaleProvider } from '../../core/locale'
import { registerNodes } from '..'
import { followRuns } from '../generation/runs'
import { executeNode } from './executeNode'
import { NodeControl } from './NodeControl'

registerNodes()

/**
 * Plays the job queue: `enqueue` adds records, `get` finds them by id, and a test acts as the
 * worker by changing a record in place. It is emptied through its length because the answers below
 * hold on to this same array.
 */
const jobs: JobRecord[] = []
let stop: () => void
const basics = { label: 'Card', description: '', icon: 'Box', color: '', size: { width: 200, height: 100 } }
/**
 * The id is `n` for each node made here, so a test that needs a second node has to override it.
 */
const node = (type: string, data = {}): CanvasNode => {
	return { id: 'n', type, label: 'Node', x: 0, y: 0, width: 200, height: 100, layerId: 'layer-main', data }
}

beforeEach(() => {
	localStorage.setItem('vellora:locale', 'en-US')
	jobs.length = 0
	answerPages({
		jobs: {
			get: (id) => jobs.find((job) => job.id === id) ?? null,
			// The caller picks the job's id, and the record must keep it, or `get` wouldn't find
			// the job later. What remains of the request becomes `input`, where the tests look for
			// the prompt.
			enqueue({ jobId = '', ...request }) {
				jobs.push({ id: jobId, ...request, status: 'active', progress: 0, input: request, attempts: 0, createdAt: 1 })
				return { jobId }
			},
		},
		routes: { resolve: () => ({ providerId: 'p', modelId: 'm' }) },
		providers: { list: () => [] },
	})
	// `executeNode` only orders a job. Without this follower no result would ever reach a node.
	stop = followRuns()
})
afterEach(() => {
	stop()
	cleanup()
	clearPluginNodeUi('demo')
	vi.useRealTimers()
})

test('the job of a plugin’s node is ordered once, and its node shows what came of it', async () => {
	vi.useFakeTimers()
	registerNodeDef({ ...basics, type: 'demo.card', runtime: 'demo_job', ui: { body: { type: 'result' } } })
	setNodes([node('demo.card', { prompt: 'a cat' })])
	// The second call starts before the first has finished, and the third one comes after the
	// order is placed. All three together may leave one record in `jobs`.
	await Promise.all([executeNode('n'), executeNode('n')])
	await executeNode('n')
	expect(jobs).toMatchObject([{ type: 'demo_job', nodeId: 'n', input: { prompt: 'a cat' } }])
	const result = { assetUrls: ['one', 'two'], fileIds: ['1', '2'] }
	// This changes the very record that `get` returns, so the next poll finds the job completed.
	// The fake clock then runs through the polling without a real wait.
	Object.assign(jobs[0]!, { status: 'completed', result, providerId: 'p', modelId: 'm' })
	await vi.advanceTimersByTimeAsync(5000)
	// The comparison is exact, so a leftover value such as a job id would fail it. `imageUrl` is
	// the first of the two asset URLs, and the job's `modelId` arrives as `model`.
	expect(nodeById('n')?.data).toEqual({
		prompt: 'a cat',
		assetUrls: ['one', 'two'],
		fileIds: ['1', '2'],
		imageUrl: 'one',
		providerId: 'p',
		model: 'm',
		status: 'completed',
	})
	setNodes([node('demo.card')])
	await expect(executeNode('n')).rejects.toThrow('Write a prompt first.')
})

test('a plugin’s node that nothing is said to run makes one picture, however often it is pressed', async () => {
	vi.useFakeTimers()
	// There is no `runtime` here and no job type in the data, so `executeNode` falls back to
	// `image_gen`.
	registerNodeDef({ ...basics, type: 'demo.plain', inputs: [{ name: 'prompt', type: 'text' }] })
	setNodes([node('demo.plain', { prompt: 'a cat' })])
	await Promise.all([executeNode('n'), executeNode('n')])
	expect(jobs).toMatchObject([{ type: 'image_gen', nodeId: 'n', input: { prompt: 'a cat' } }])
	Object.assign(jobs[0]!, {
		status: 'completed',
		result: { assetUrls: ['one'], fileIds: ['1'], mimeType: 'image/png' },
	})
	await vi.advanceTimersByTimeAsync(5000)
	// The picture arrives in a second node next to the plugin's own, which is why index 1 is read.
	expect(useCanvas.getState().nodes[1]).toMatchObject({ type: 'image', data: { imageUrl: 'one' } })
})

test('a plugin’s own code runs in the node, which keeps its outputs also when it fails', async () => {
	const execute = vi.fn(async () => ({ outputs: { text: 'half' }, error: { message: 'out of ink' } }))
	// Reads the node from the store at the time of the run, so the same definition fails without a
	// prompt and passes once `prompt` is `ink`.
	const validate = () => ({ valid: Boolean(nodeById('n')?.data?.prompt), errors: ['no ink', 'no paper'] })
	registerNodeDef({ ...basics, type: 'demo.code', runtime: { create: () => ({ validate, execute }) } })
	setNodes([node('demo.code')])
	await expect(executeNode('n')).rejects.toThrow('Node validation failed: no ink; no paper')
	setNodes([node('demo.code', { prompt: 'ink' })])
	// The first call notes its runtime in `atWork` before it awaits anything, so the second one
	// returns at once. The rejection therefore comes from the first call alone.
	await expect(Promise.all([executeNode('n'), executeNode('n')])).rejects.toThrow('out of ink')
	expect(execute).toHaveBeenCalledTimes(1)
	// `runCode` writes the outputs before it throws the error, so `half` is kept.
	expect(nodeById('n')?.data).toEqual({ prompt: 'ink', text: 'half' })
	// With neither an error nor a message to show, the status alone must make the run fail, with
	// the general text as the reason.
	registerNodeDef({ ...basics, type: 'demo.code', runtime: { execute: async () => ({ status: 'failed' }) } })
	await expect(executeNode('n')).rejects.toThrow('the plugin gives no reason')
})

test('code that never ends keeps its node from running twice, but not from running the next version', async () => {
	const execute = vi.fn(() => new Promise<never>(() => {}))
	registerNodeDef({ ...basics, type: 'demo.endless', runtime: { execute } })
	setNodes([node('demo.endless')])
	// Not awaited, because this promise never settles and the test would hang.
	void executeNode('n')
	await executeNode('n')
	expect(execute).toHaveBeenCalledTimes(1)
	registerNodeDef({
		...basics,
		type: 'demo.endless',
		runtime: { execute: async () => ({ outputs: { text: 'done' } }) },
	})
	// The new definition has another runtime object, so the entry that the endless run left in
	// `atWork` doesn't match it and the node may run.
	await executeNode('n')
	expect(nodeById('n')?.data).toEqual({ text: 'done' })
	// The second run has replaced the entry in `atWork` with its own, so its `finally` clears the
	// mark although the first run is still pending.
	expect(useView.getState().workingNodeIds?.has('n')).toBeFalsy()
})

test('what a plugin’s own code brings while another canvas is open is in its node when that is opened again', async () => {
	// Plays the saved canvas: `load` returns it, and `save` replaces its nodes.
	let stored = { nodes: [node('demo.slow')], edges: [], layers: [] }
	answerPages({
		canvas: {
			load: () => stored,
			save({ nodes }) {
				stored = { ...stored, nodes: nodes as CanvasNode[] }
				return { success: true }
			},
		},
	})
	useWorkspace.setState({ isOpen: true, canvasId: 'one' })
	const execute = async ({ updateState, setState }: RuntimeContext) => {
		updateState({ description: 'draft' })
		// From here on the node isn't in the store. `draft` was written to the open node, but
		// `later` has to wait in `late` until the code ends, and is then stored together with the
		// outputs in canvas `one`.
		useWorkspace.setState({ canvasId: 'two' })
		setNodes([])
		setState('description', 'later')
		return { outputs: { text: 'late' } }
	}
	registerNodeDef({ ...basics, type: 'demo.slow', runtime: { execute } })
	setNodes(stored.nodes)
	await executeNode('n')
	expect(stored.nodes[0]?.data).toEqual({ description: 'later', text: 'late' })
	// The workspace store outlives the test, so the canvas is closed again for the following ones.
	useWorkspace.setState({ isOpen: false, canvasId: undefined })
})

test('a plugin adds to the bars of pictures; where it throws, people still have those of the app', async () => {
	setNodes([node('image', { prompt: 'a cat' })])
	setSelectedNodeIds(['n'])
	useView.setState({ focusedNodeId: 'n' })
	render(
		<LocaleProvider>
			<NodeOverlay />
		</LocaleProvider>,
	)
	const told = vi.spyOn(console, 'error').mockReturnValue()
	const fail = () => {
		throw new Error('drawn badly')
	}
	// The plugin registers after the bars are drawn, so they must take up its additions while on
	// screen.
	act(() => {
		registerNodeUi('demo', ['image'], {
			toolbar: [
				{ type: 'custom', id: 'bad', render: fail },
				{ type: 'button', id: 'worse', visible: fail, action: fail },
				{ type: 'button', id: 'run', label: 'Run it', action: (context) => context.execute() },
			],
			promptBar: { controls: [{ key: 'x', type: 'text', disabled: fail }], onSubmit() {} },
		})
	})
	// The plugin's prompt bar throws while it is drawn, so this text field has to be the app's.
	expect(document.querySelector('.prompt-bar textarea')).toBeTruthy()
	for (const name of ['bad', 'promptBar'])
		expect(told).toHaveBeenCalledWith(`[plugin:demo] drawing "demo:${name}" threw`, expect.any(Error))
	fireEvent.click(screen.getByText('Run it'))
	await vi.waitFor(() => expect(jobs).toMatchObject([{ type: 'image_gen', input: { prompt: 'a cat' } }]))
})

/**
 * Reads the node from the store, so that each written letter is drawn again before the next one is
 * appended to `field.value`.
 */
const BodyNow = () => <NodeBody node={useNode('n')!} />

test.each([
	['gives to the canvas', (_: NodeBodyProps, text: string) => canvasHostApi.updateNode('n', { data: { text } })],
	['gives to its node', ({ onUpdate }: NodeBodyProps, text: string) => onUpdate({ data: { text } })],
])('what people write in a field is one step, also where a plugin %s each letter', (_, write) => {
	registerNodeBody('demo.field', (props) => (
		<textarea value={String(props.node.data?.text ?? '')} onChange={({ target }) => write(props, target.value)} />
	))
	setNodes([node('demo.field', { text: '' }), { ...node('note'), id: 'note' }])
	restartHistory()
	// Makes an undo step before the typing starts. The last `stepBack` must reach it, which shows
	// that the typing didn't merge with it.
	deleteNode('note')
	const callbacks = { onUpdateNodeInPlace: changeNodeInPlace } as CanvasCallbacks
	render(<BodyNow />, {
		wrapper: ({ children }) => <CallbacksProvider value={callbacks}>{children}</CallbacksProvider>,
	})
	const field = screen.getByRole<HTMLTextAreaElement>('textbox')
	const type = (text: string) => {
		field.focus()
		for (const letter of text) fireEvent.change(field, { target: { value: field.value + letter } })
	}
	// A hundred change events within one focus have to become a single step. The blur ends that
	// step, so `b` gets its own: the first undo removes `b`, the second all hundred letters, and
	// the third brings the note back.
	type('a'.repeat(100))
	field.blur()
	type('b')
	stepBack()
	expect(nodeById('n')?.data?.text).toBe('a'.repeat(100))
	stepBack()
	expect([nodeById('n')?.data?.text, nodeById('note')]).toEqual(['', undefined])
	stepBack()
	expect(nodeById('note')).toBeTruthy()
})

test('a type with ports shows a field for each, and writes what is entered into the node', () => {
	registerNodeDef({
		...basics,
		type: 'demo.ports',
		inputs: [{ name: 'count', type: 'number', required: true }],
		outputs: [{ name: 'image', type: 'image' }],
	})
	setNodes([node('demo.ports')])
	// These callbacks do nothing, so the entered value has to reach the store without them.
	const callbacks = { onUpdateNode() {}, onDeleteNode() {} } as never
	render(
		<LocaleProvider>
			<CallbacksProvider value={callbacks}>
				<NodeBody node={nodeById('n')!} />
			</CallbacksProvider>
		</LocaleProvider>,
	)
	expect(screen.getByText('image: image')).toBeTruthy()
	// A required port has an asterisk in its label. The field gives the text `3`, but the node
	// must hold the number 3.
	fireEvent.change(screen.getByRole('spinbutton', { name: 'count *' }), { target: { value: '3' } })
	return vi.waitFor(() => expect(nodeById('n')?.data).toEqual({ count: 3 }))
})

/**
 * The default is only shown and not stored: the node's data stays empty until the slider moves,
 * and one step to the right then writes 6.
 */
const countControl = { type: 'slider', key: 'count', defaultValue: 5 }
const CountSlider = () => <NodeControl node={useNode('n')!} control={countControl} />

test('undo takes back what a slider was moved by, though that still has the keyboard', async () => {
	// jsdom has no `ResizeObserver`, so the slider gets an empty one.
	vi.stubGlobal(
		'ResizeObserver',
		class {
			observe() {}
			unobserve() {}
		},
	)
	setNodes([node('demo.slid')])
	restartHistory()
	// An earlier step of its own. If undo took back more than the slider's move, `x` would no
	// longer be 50.
	changeNode('n', { x: 50 })
	render(<CountSlider />, { wrapper: LocaleProvider })
	const slider = screen.getByRole('slider')
	slider.focus()
	fireEvent.keyDown(slider, { key: 'ArrowRight' })
	await vi.waitFor(() => expect(nodeById('n')?.data).toEqual({ count: 6 }))
	fireEvent.keyUp(slider, { key: 'ArrowRight' })
	act(() => void stepBack())
	expect(nodeById('n')).toMatchObject({ x: 50, data: {} })
	expect(slider.getAttribute('aria-valuenow')).toBe('5')
})

/**
 * The check takes 100 ms, which leaves time to quit the field before the answer is there.
 */
const namedControl = { type: 'text', key: 'title', validate: () => new Promise((resolve) => setTimeout(resolve, 100)) }
const NameField = () => <NodeControl node={useNode('n')!} control={namedControl} />

test('what is entered is kept, and can be undone, though people go on before it is checked', async () => {
	vi.useFakeTimers()
	setNodes([node('demo.named')])
	restartHistory()
	render(<NameField />, { wrapper: LocaleProvider })
	const field = screen.getByRole('textbox')
	field.focus()
	fireEvent.change(field, { target: { value: 'Rain' } })
	// The field loses the focus while the check is still pending. The clock moves on only
	// afterwards, and the text must still be written, as a step that can be undone.
	field.blur()
	await act(() => vi.advanceTimersByTimeAsync(100))
	expect(nodeById('n')?.data).toEqual({ title: 'Rain' })
	act(() => void stepBack())
	expect(nodeById('n')?.data).toEqual({})
	expect(field).toHaveProperty('value', '')
})
