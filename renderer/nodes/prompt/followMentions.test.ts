// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { CanvasNode, NodeData } from '#shared'
import { macroFromSelection } from '../../canvas/macros/buildMacro'
import { nodeById, setSelectedNodeIds, showBoard, useCanvas, useView } from '../../canvas/store'
import { changeNodeData, deleteEdge, deleteNode } from '../../canvas/workspace/actions/changeBoard'
import { duplicateSelection } from '../../canvas/workspace/actions/duplicateNodes'
import { moveNode } from '../../canvas/workspace/actions/moveNodes'
import { redo, undo } from '../../canvas/workspace/actions/undo'
import { amendNode, edit, restartHistory } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { registerNodes } from '..'
import { withData } from '../nodeFields'
import { changePrompt, usePrompts } from '../overlay/promptState'
import { followMentions, withMentionsOfNow } from './followMentions'

registerNodes()

const url = (name: string) => `vellora-asset://asset/${name}`
const node = (id: string, data: NodeData = {}): CanvasNode => {
	return { id, type: 'image', label: id, x: 0, y: 0, width: 100, height: 100, layerId: '', data }
}
/**
 * The id is built from both ends, which lets a test remove a wire by a name such as 'Otto-Panel'.
 */
const wire = (sourceId: string, targetId = 'Panel') => ({ ...WIRE, id: `${sourceId}-${targetId}`, sourceId, targetId })
const WIRE = {
	sourcePort: 'right',
	targetPort: 'left',
	label: '',
	color: '',
	style: 'curved',
	animated: false,
} as const
/**
 * A node counts as drawn once it has an `imageUrl`. Another `file` gives the same node a different
 * picture.
 */
const drawn = (id: string, file = id) => node(id, { imageUrl: url(file) })
/**
 * Uses `amendNode` and not `edit`, because a finished picture arrives by itself and must not
 * become a step that the user can undo.
 */
const draw = (id: string, file = id) =>
	amendNode(id, (node) => ({ ...node, ...withData(node, { imageUrl: url(file), status: 'completed' }) }))
const lose = (id: string) => amendNode(id, (node) => ({ ...node, ...withData(node, { imageUrl: undefined }) }))

const CAST = ['Otto', 'Rex', 'Ida']
/**
 * Numbers start at 1 and follow the order of the wires, so here Otto is 1, Rex is 2 and Ida is 3.
 */
const TEXT = '@Image1 and @Image2 shake hands, @Image3 laughs'
const promptOf = (id = 'Panel') => nodeById(id)?.data?.prompt
const draftOf = (id = 'Panel') => usePrompts.getState()[id]?.draft

/** Saves these nodes as a template, and returns the panel's prompt in it. */
function templateOf(ids: string[], panel = 'Panel') {
	// The panel is looked up by its label, which `node` sets to the id.
	const template = macroFromSelection(useCanvas.getState(), ids, { name: '', description: '', category: '', tags: [] })
	return template?.nodes.find(({ label }) => label === panel)?.data?.prompt
}

/** Shows a board on which three characters are wired into a panel. The panel also has a draft that wasn't sent. */
function show(prompt = TEXT, cast = CAST.map((name) => drawn(name))): void {
	showBoard({ nodes: [...cast, node('Panel', { prompt })], edges: cast.map(({ id }) => wire(id)) })
	// Without this, an undo in a test could go back to before the board was shown.
	restartHistory()
	// The exclamation mark tells the draft from the prompt, so a test sees whether both were
	// rewritten.
	changePrompt('Panel', { draft: `${prompt}!` })
}

let stop: () => void
beforeEach(() => {
	localStorage.setItem('vellora:locale', 'en-US')
	useWorkspace.setState({ isOpen: true })
	// The stores are shared by all tests here, so following starts anew before each one and is
	// stopped after it. Otherwise an earlier follower would rewrite texts, too.
	stop = followMentions()
})
afterEach(() => stop())

const upload = (file: string) => changeNodeData('Panel', { refFileIds: [url(file)] })
/**
 * A picture of the panel's own comes before the wired ones, so each number of `TEXT` goes up by
 * one.
 */
const OWN = '@Image2 and @Image3 shake hands, @Image4 laughs'

test.each<[what: string, change: () => void, text: string]>([
	['a character is deleted', () => deleteNode('Rex'), '@Image1 and Rex shake hands, @Image2 laughs'],
	['a wire is removed', () => deleteEdge('Otto-Panel'), 'Otto and @Image1 shake hands, @Image2 laughs'],
	[
		'wires come in another order',
		() => edit({ edges: useCanvas.getState().edges.toReversed() }),
		'@Image3 and @Image2 shake hands, @Image1 laughs',
	],
	[
		'another one takes a place',
		() =>
			edit({
				nodes: [...useCanvas.getState().nodes, drawn('Scar')],
				edges: ['Scar', 'Rex', 'Ida'].map((id) => wire(id)),
			}),
		'Otto and @Image2 shake hands, @Image3 laughs',
	],
	['another variant is chosen', () => changeNodeData('Rex', { imageUrl: url('Rex 2') }), TEXT],
	['an own picture is put into the panel', () => upload('rough'), OWN],
	['a character is moved', () => moveNode('Rex', 50, 50), TEXT],
])('when %s, a prompt mentions the same pictures as before; one undo takes back both', (_, change, text) => {
	show()
	change()
	expect([promptOf(), draftOf()]).toEqual([text, `${text}!`])
	undo()
	expect([promptOf(), draftOf()]).toEqual([TEXT, `${TEXT}!`])
	redo()
	expect([promptOf(), draftOf()]).toEqual([text, `${text}!`])
})

test('an own picture that is replaced or has another address stays the same, and gives the panel’s name when it is gone', () => {
	show()
	upload('rough')
	changeNodeData('Panel', { prompt: 'Like @Image1: @Image2 waves' })
	upload('better')
	// The same file under a longer address must not count as a new picture.
	amendNode('Panel', (node) => ({ ...node, ...withData(node, { refFileIds: [`${url('better')}?signed`] }) }))
	expect(promptOf()).toBe('Like @Image1: @Image2 waves')
	// With the own picture gone, its mention becomes the panel's label and Otto moves up from 2 to
	// 1.
	changeNodeData('Panel', { refFileIds: [] })
	expect(promptOf()).toBe('Like Panel: @Image1 waves')
})

test('what happens by itself is in all steps: undoing something else leaves the mentions true', () => {
	show('@Image1 waves', [node('Otto'), drawn('Rex')])
	expect(promptOf()).toBe('@Image1 waves')
	// The move is the one step that the undo below can take back. Otto's picture, which arrives
	// after it, has to survive that undo, and so does the new number of Rex.
	moveNode('Panel', 50, 50)
	draw('Otto')
	expect([promptOf(), draftOf()]).toEqual(['@Image2 waves', '@Image2 waves!'])
	undo()
	expect(promptOf()).toBe('@Image2 waves')
	// Rex keeps his wire but has no picture to number, so his name stands in until the next one
	// arrives, even if that is another file.
	lose('Rex')
	expect([promptOf(), draftOf()]).toEqual(['Rex waves', 'Rex waves!'])
	redo()
	draw('Rex', 'another try')
	expect([promptOf(), draftOf()]).toEqual(['@Image2 waves', '@Image2 waves!'])
})

test.each(['Rex', 'Panel'])('a picture that arrives while %s is deleted leaves the mentions true after undo', (id) => {
	show('@Image1 waves', [node('Otto'), drawn('Rex')])
	deleteNode(id)
	draw('Otto')
	undo()
	expect([promptOf(), draftOf()]).toEqual(['@Image2 waves', '@Image2 waves!'])
})

test('a text that is written again for other pictures mentions those', () => {
	show('@Image1 waves')
	changePrompt('Panel', { draft: undefined })
	upload('rough')
	changeNodeData('Panel', { refFileIds: [] })
	// Emptying the prompt has to end its tie to Otto. After his wire is removed, the first picture
	// is Rex, so the same words now mean him, and the upload moves him to 2. A remembered Otto
	// would have left a plain name instead.
	changeNodeData('Panel', { prompt: '' })
	deleteEdge('Otto-Panel')
	changeNodeData('Panel', { prompt: '@Image1 waves' })
	upload('rough')
	expect(promptOf()).toBe('@Image2 waves')
})

test('a text that comes back late, such as a translation, mentions the pictures for which it was written', () => {
	show()
	const board = useCanvas.getState()
	deleteNode('Rex')
	expect(withMentionsOfNow('Panel', '@Image3 lacht über @Image2', board)).toBe('@Image2 lacht über Rex')
})

test('a text stays as it is while words are composed in it, and is right before Enter sends it', async () => {
	show()
	useView.setState({ focusedNodeId: 'Panel' })
	const field = document.body.appendChild(document.createElement('textarea'))
	const fire = (type: string) => field.dispatchEvent(new CompositionEvent(type, { bubbles: true }))
	fire('compositionstart')
	deleteNode('Rex')
	fire('compositionend')
	// The second composition begins before any timer can run, so a rewrite that was put off at the
	// end of the first one still has to wait.
	fire('compositionstart')
	// Lets pending timers run, so that a rewrite that came too early would show in the next check.
	await new Promise((resolve) => setTimeout(resolve))
	expect(draftOf()).toBe(`${TEXT}!`)
	fire('compositionend')
	// Nothing is awaited between the end of the composition and Enter, so the draft must be right
	// as soon as the key is handled.
	field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
	expect(draftOf()).toBe('@Image1 and Rex shake hands, @Image2 laughs!')
	field.remove()
})

test('a plain name in a text that was changed since stays one', () => {
	show()
	lose('Rex')
	changePrompt('Panel', { draft: 'Rex runs to @Image2' })
	draw('Rex')
	expect([promptOf(), draftOf()]).toEqual([TEXT, 'Rex runs to @Image3'])
})

test.each([
	['@Image2 waves', ['@Image2 waves', '@Image1 waves', '@Image2 waves', '@Image1 waves']],
	['@Image3 waves', ['@Image1 waves', '@Image2 waves', '@Image3 waves', '@Image2 waves']],
])(
	'%s, written for what is still to be drawn, keeps its number unless an order would use another one',
	(prompt, texts) => {
		const cast = CAST.map((name) => node(name))
		// Starting from an empty board makes the nodes and wires arrive together as a change,
		// which is another case than a board that is shown complete.
		showBoard({ nodes: [], edges: [] })
		edit({ nodes: [...cast, node('Panel', { prompt })], edges: cast.map(({ id }) => wire(id)) })
		const changes = [() => draw('Ida'), () => draw('Rex'), () => draw('Otto'), () => deleteNode('Otto')]
		// The changes build on each other, so their order matters.
		const seen = changes.map((change) => {
			change()
			return promptOf()
		})
		expect(seen).toEqual(texts)
	},
)

test('a panel that comes with its cast names whoever is not drawn yet, where the number is that of another one', () => {
	const cast = [node('Otto'), drawn('Rex'), drawn('Ida')]
	showBoard({ nodes: [], edges: [] })
	// The text uses three numbers but just two pictures exist, so it can only be read by counting
	// Otto, who isn't drawn yet. Rex then becomes 1 and Ida 2.
	edit({ nodes: [...cast, node('Scene', { prompt: TEXT })], edges: cast.map(({ id }) => wire(id, 'Scene')) })
	expect(promptOf('Scene')).toBe('Otto and @Image1 shake hands, @Image2 laughs')
	// A template that takes the whole cast along gets the numbers that count everyone. One with
	// the scene alone keeps the text as it stands.
	expect(templateOf(['Scene', ...CAST], 'Scene')).toBe(TEXT)
	expect(templateOf(['Scene'], 'Scene')).toBe('Otto and @Image1 shake hands, @Image2 laughs')
	draw('Otto')
	expect(promptOf('Scene')).toBe(TEXT)
})

test.each([
	['an imported panel', {}, '@Image1 kisses @Image2'],
	['a panel from a template', { promptCountsEmpty: true }, '@Image1 kisses Rex'],
])('%s mentions who was meant there, beside one who is not drawn yet', (id, template, text) => {
	const panel = node(id, { prompt: '@Image1 kisses @Image2', ...template })
	showBoard({ nodes: [], edges: [] })
	edit({ nodes: [drawn('Otto'), node('Rex'), drawn('Ida'), panel], edges: CAST.map((name) => wire(name, id)) })
	// Compares all of the data, so it also checks that `promptCountsEmpty` no longer has a value
	// once the text was settled.
	expect(nodeById(id)?.data).toEqual({ prompt: text })
})

test('a text that is changed before and after a picture of its template has failed goes on to mention it', () => {
	const run = (data: NodeData) => amendNode('Otto', (node) => ({ ...node, ...withData(node, data) }))
	// Adds to the text as it is at that moment, as a user would who goes on typing.
	const write = (more: string) => changeNodeData('Shop', { prompt: promptOf('Shop') + more })
	const shop = node('Shop', { prompt: '@Image1', promptCountsEmpty: true })
	showBoard({ nodes: [], edges: [] })
	edit({ nodes: [node('Otto'), shop], edges: [wire('Otto', 'Shop')] })
	run({ status: 'active', jobId: 'job' })
	write(' for')
	run({ status: 'failed', jobId: undefined })
	write(' the shop')
	draw('Otto')
	expect(promptOf('Shop')).toBe('@Image1 for the shop')
})

test('a copy of a character that is being drawn is mentioned by its name until it is drawn, too', () => {
	show('@Image1 waves', [node('Otto', { status: 'active', jobId: 'job' }), drawn('Rex')])
	changePrompt('Panel', { draft: undefined })
	setSelectedNodeIds(['Otto', 'Rex', 'Panel'])
	duplicateSelection()
	// The copies are selected in the order of the originals: Otto, Rex, Panel.
	const [otto, , panel] = useCanvas.getState().selectedNodeIds
	expect(promptOf(panel)).toBe('Otto waves')
	draw(otto!)
	expect(promptOf(panel)).toBe('@Image1 waves')
})

test.each([
	['the panel', ['Panel'], 'Otto'],
	['all', ['Otto', 'Rex', 'Panel'], 'Otto copy'],
])('when %s is copied before a character is drawn, the copy goes on to mention who was drawn then', (_, ids, later) => {
	show('@Image1 waves', [node('Otto'), drawn('Rex')])
	changePrompt('Panel', { draft: undefined })
	setSelectedNodeIds(ids)
	duplicateSelection()
	const copies = useCanvas.getState().selectedNodeIds
	// A panel that is copied alone still depends on the original Otto; copied with its cast, it
	// depends on the copy of him. In both cases that picture pushes Rex from 1 to 2.
	draw(later === 'Otto' ? 'Otto' : copies[0]!)
	expect(promptOf(copies.at(-1))).toBe('@Image2 waves')
})

// Those who come along are numbered first. With Rex alone in the template he becomes 1, and the
// missing Otto and Ida get 2 and 3.
test.each([
	[['Panel'], TEXT],
	[['Panel', 'Rex'], '@Image2 and @Image1 shake hands, @Image3 laughs'],
	[['Panel', ...CAST], TEXT],
])('a template of %j asks for whoever is missing by numbers of their own', (ids, text) => {
	show()
	changePrompt('Panel', { draft: undefined })
	expect(templateOf(ids)).toBe(text)
})

test('numbers for which nothing is connected stay until all are, also when connecting something is undone', () => {
	show('@Image1 looks at @Image3', [drawn('Otto')])
	for (const name of ['Rex', 'Ida']) {
		const { nodes, edges } = useCanvas.getState()
		edit({ nodes: [...nodes, drawn(name)], edges: [...edges, wire(name)] })
		expect(promptOf()).toBe('@Image1 looks at @Image3')
	}
	deleteNode('Rex')
	expect(promptOf()).toBe('@Image1 looks at @Image2')
	undo()
	undo()
	expect(promptOf()).toBe('@Image1 looks at @Image3')
})

test('a text that comes with a change was written for it, and other canvases have nothing to do with this one', () => {
	show('@Image2 waves')
	const { nodes } = useCanvas.getState()
	const agreed = nodes.map((node) => (node.id === 'Panel' ? { ...node, data: { prompt: '@Image1 sleeps' } } : node))
	edit({ nodes: agreed, edges: [wire('Ida')] })
	expect(promptOf()).toBe('@Image1 sleeps')
	// With the workspace closed, the next board belongs to something else. Ida would be 3 on it,
	// yet neither text may be touched.
	useWorkspace.setState({ isOpen: false })
	showBoard({ nodes: agreed, edges: CAST.map((name) => wire(name)) })
	expect([promptOf(), draftOf()]).toEqual(['@Image1 sleeps', 'Rex waves!'])
})
