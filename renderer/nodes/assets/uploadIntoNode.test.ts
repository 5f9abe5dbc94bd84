// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import type { Board, CanvasEdge } from '#shared'
import { nodeById, setNodes, updateNode } from '../../canvas/store'
import { undo } from '../../canvas/workspace/actions/undo'
import { restartHistory } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { registerNodes } from '..'
import { uploadIntoNode } from './uploadIntoNode'

registerNodes()

const urls = (...names: string[]) => names.map((name) => `vellora-asset://asset/${name}`)
const dataOf = (id: string) => nodeById(id)?.data

/** The board of a canvas that isn't open. */
let stored: Board | undefined

/** Chooses a file for an image node with this data. `meanwhile` runs during the upload. */
async function chooseFor(data: object, name: string, meanwhile = () => {}, label = 'A') {
	// The tests compare English texts, such as the description and the toast.
	localStorage.setItem('vellora:locale', 'en-US')
	// Upright, so that a picture of 1920 × 1080 has to turn the node on its side.
	const place = { x: 0, y: 0, width: 180, height: 320, layerId: '' }
	setNodes([{ ...place, id: 'a', type: 'image', label, data: { aspectRatio: '1:1', ...data } }])
	restartHistory()
	useWorkspace.setState({ isOpen: true, canvasId: 'one' })
	// Stands in for the system's dialog. `pick` adds its listeners before it clicks, so a `change`
	// sent during the click is heard.
	vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
		Object.defineProperty(this, 'files', { value: [new File([''], name)] })
		this.dispatchEvent(new Event('change'))
	})
	// Tells calls apart by the last part of their path. Those not named here count as the storing
	// of the file: they run `meanwhile` first and then answer with the new asset.
	const invoke = async (_: string, { args: [path, input] }: { args: [string[], unknown[]] }) => {
		if (path.at(-1) === 'load') return stored
		if (path.at(-1) === 'save') {
			// Kept for the next `load`, so changes to a canvas that isn't open build on each
			// other.
			stored = input[0] as Board
			return { success: true }
		}
		if (path.at(-1) === 'acceptedMimeTypes') return ['image/png', 'video/mp4']
		if (path.at(-1) === 'listConfigs') return []
		meanwhile()
		// The size is 1.5 × 1,048,576 bytes, which the node shows as "1.50 MB".
		return { assetUrl: urls('new')[0], fileId: 'new', mimeType: 'image/png', sizeBytes: 1_572_864 }
	}
	const fileUtils = { getPathForFile: async () => `/files/${name}` }
	const picture = HTMLImageElement.prototype
	vi.spyOn(picture, 'naturalWidth', 'get').mockReturnValue(1920)
	vi.spyOn(picture, 'naturalHeight', 'get').mockReturnValue(1080)
	// jsdom doesn't load pictures by default, so setting the address reports the picture as loaded
	// at once, with the size mocked above.
	vi.spyOn(picture, 'src', 'set').mockImplementation(function (this: HTMLImageElement) {
		this.dispatchEvent(new Event('load'))
	})
	vi.stubGlobal('pageBridge', { channels: { invoke, send: () => {}, on: () => {} }, fileUtils })
	await uploadIntoNode('a')
}

test('an uploaded picture gives the node its shape, comes before the older ones, ends a failure, and keeps what was chosen meanwhile', async () => {
	const old = { imageUrl: urls('old')[0], imageFileId: 'old', refFileIds: urls('old', 'lamp') }
	const failed = { status: 'failed', error: 'No credit', ...old }
	// The resolution is written while the file is under way. It stays because `fillNode` reads the
	// node only after the file has loaded.
	await chooseFor(failed, 'new.png', () => updateNode('a', { data: { ...dataOf('a'), resolution: '720P' } }))
	// 1920 × 1080 is 16:9, and so is 320 × 180: the node keeps its area and lies on its side.
	expect(nodeById('a')).toMatchObject({ width: 320, height: 180, description: 'Image: new.png' })
	expect(dataOf('a')).toEqual({
		...{ aspectRatio: '1:1', resolution: '720P', status: 'completed', expanded: false },
		...{ imageUrl: urls('new')[0], imageFileId: 'new', imageName: 'new.png', imageSize: '1.50 MB' },
		...{ assetUrls: urls('new', 'old'), fileIds: ['new', 'old'] },
		// The next generation uses the new picture as its reference, and no longer the old one.
		refFileIds: urls('new', 'lamp'),
	})
	// A single undo has to bring back the failure together with the old picture and its
	// references.
	undo()
	expect(dataOf('a')).toMatchObject(failed)
})

// Copy marks at the end are ignored, even several in a row, so the second label still equals the
// old file name "shoe.png". "Our shoe.png" differs from it, was therefore chosen by the user, and
// stays.
test.each([
	['shoe.png', 'boot.png'],
	['shoe.png (Copy)（副本）', 'boot.png'],
	['Our shoe.png', 'Our shoe.png'],
])('a picture called "%s" is called "%s" after the next upload', async (label, next) => {
	await chooseFor({ imageName: 'shoe.png' }, 'boot.png', undefined, label)
	expect(nodeById('a')?.label).toBe(next)
})

test('a generation under way goes on', async () => {
	// The upload adds its picture, but must not set the status to completed as it does after a
	// failure.
	await chooseFor({ status: 'active', jobId: 'job1' }, 'new.png')
	expect(dataOf('a')).toMatchObject({ status: 'active', jobId: 'job1', imageUrl: urls('new')[0] })
})

test('a film is no picture, which is said even when the node is no longer selected', async () => {
	// The stub accepts `video/mp4`, so the film is refused for this image node and not as an
	// unknown type.
	await chooseFor({}, 'film.mp4')
	expect(dataOf('a')).toEqual({ aspectRatio: '1:1' })
	expect(useWorkspace.getState().toast?.message).toMatch(/"film.mp4" can't be used/)
})

test('a file that is there after its node was deleted waits until that is undone', async () => {
	let node = nodeById('a')
	// The node is taken at the moment of its deletion, so that the very same one can be put back
	// later.
	const chosen = chooseFor({}, 'new.png', () => {
		node = nodeById('a')
		setNodes([])
	})
	await vi.waitFor(() => expect(nodeById('a')).toBeUndefined())
	// Gives the upload a turn to finish and find its node missing. Awaiting `chosen` here would
	// hang, because it settles only once the node is back.
	await new Promise((resolve) => setTimeout(resolve))
	setNodes([node!])
	await chosen
	expect(dataOf('a')).toMatchObject({ imageUrl: urls('new')[0] })
})

test('a file that is there while another canvas is open is stored in its own, in the shape of the picture', async () => {
	// `fillNode` has noted canvas "one" before the upload starts. Switching to "two" during it
	// makes the node's canvas one that was left, whose board is found in `stored`.
	const chosen = chooseFor({ prompt: '@Image1 waves' }, 'new.png', () => {
		const otto = { ...nodeById('a')!, id: 'otto', data: { imageUrl: urls('otto')[0] } }
		const wire = { id: 'wire', sourceId: 'otto', targetId: 'a' } as CanvasEdge
		stored = { nodes: [nodeById('a')!, otto], edges: [wire], layers: [] }
		useWorkspace.setState({ canvasId: 'two' })
		setNodes([])
	})
	await vi.waitFor(() => expect(stored?.nodes[0]?.data).toMatchObject({ imageUrl: urls('new')[0] }))
	// 240 × 135 is 16:9 like the picture. The prompt meant the picture that comes over the wire
	// from "otto". The node's own new picture now counts first, so the mention moves from 1 to 2.
	expect(stored!.nodes[0]).toMatchObject({ width: 240, height: 135, data: { prompt: '@Image2 waves' } })
	setNodes(stored!.nodes)
	await chosen
	expect(dataOf('a')).toMatchObject({ assetUrls: urls('new') })
})
