// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { nodeById, setNodes, useCanvas } from '../../canvas/store'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { undo } from '../../canvas/workspace/actions/undo'
import { restartHistory } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { registerNodes } from '..'
import { addToLibrary } from './libraryEntries'
import { forgetUploadError, isUploading } from './nodeUploads'
import { takeFiles } from './takeFiles'

registerNodes()

/** Files on their way: each arrives when it is called. */
const arrivals: (() => void)[] = []
/**
 * Stays pending until the test calls the function it has put into `arrivals`, so each test decides
 * when a file is there.
 */
const upload = async ({ name = '' }) => {
	await new Promise<void>((resolve) => arrivals.push(resolve))
	return { assetUrl: `vellora-asset://asset/${name}`, path: '', fileId: name, mimeType: 'image/png', sizeBytes: 1 }
}
answerPages({ assets: { acceptedMimeTypes: () => ['image/png'], upload }, storage: { listConfigs: () => [] } })
const file = (name: string) => new File(['x'], name, { type: 'image/png' })
/**
 * A plain event with just the clipboard members that `pastedFiles` reads. It has to bubble,
 * because the listener sits on the document and the event starts at the body.
 */
function paste(name: string): void {
	const event = new Event('paste', { bubbles: true, cancelable: true })
	document.body.dispatchEvent(Object.assign(event, { clipboardData: { files: [file(name)], getData: () => '' } }))
}

test('undo takes back what was chosen while a pasted picture was on its way, and keeps the picture', async () => {
	vi.stubGlobal('matchMedia', () => ({ matches: true }))
	useWorkspace.setState({ isOpen: true, canvasId: 'one' })
	setNodes([])
	// Leaves `undo` below with nothing but the steps of this test.
	restartHistory()
	const stop = takeFiles()
	paste('a.png')
	await vi.waitFor(() => expect(arrivals).toHaveLength(1))
	// The node exists although its file is still pending: `addFiles` puts nodes on the board
	// before it starts to load their files.
	const { id } = useCanvas.getState().nodes[0]!
	// This choice is made before the file arrives, yet it is what undo must take back. The later
	// arrival has to survive.
	changeNodeData(id, { resolution: '4K' })
	arrivals.shift()!()
	await vi.waitFor(() => expect(nodeById(id)?.data?.imageUrl).toBeDefined())
	undo()
	expect(nodeById(id)?.data).toMatchObject({ imageName: 'a.png' })
	expect(nodeById(id)?.data?.resolution).not.toBe('4K')
	// Without this, the listeners would still be there in the next test, and its paste would be
	// taken twice.
	stop()
})

test('a picture that is pasted while the next canvas opens arrives there', async () => {
	const stop = takeFiles()
	setNodes([])
	// While no canvas is open, `whenOpen` holds the paste back.
	useWorkspace.setState({ isOpen: false })
	paste('b.png')
	// That nothing happens can't be waited for, so a wrongly added node gets 50 ms to show up.
	await new Promise((resolve) => setTimeout(resolve, 50))
	expect(useCanvas.getState().nodes).toEqual([])
	useWorkspace.setState({ isOpen: true, canvasId: 'two' })
	// The label is the file's name from the start, so this holds before the upload has ended.
	await vi.waitFor(() => expect(useCanvas.getState().nodes).toMatchObject([{ label: 'b.png' }]))
	await vi.waitFor(() => expect(arrivals).toHaveLength(1))
	arrivals.shift()!()
	stop()
})

test('a library is still being filled until the last of the files has come', async () => {
	setNodes([{ id: 'l', type: 'asset_library', label: 'l', x: 0, y: 0, width: 9, height: 9, layerId: '' }])
	// Both files go into the same node at once, so the end of one says nothing about the other.
	const first = addToLibrary('l', [file('a.png')])
	const second = addToLibrary('l', [file('b.png')])
	await vi.waitFor(() => expect(arrivals).toHaveLength(2))
	arrivals.shift()!()
	await first
	// Called between the two arrivals, because it rewrites the node's upload state and must leave
	// `isBusy` as it is.
	forgetUploadError('l')
	expect(isUploading('l')).toBe(true)
	arrivals.shift()!()
	await second
	expect(isUploading('l')).toBe(false)
	expect(nodeById('l')?.data?.fileIds).toHaveLength(2)
})
