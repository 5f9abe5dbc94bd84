// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { nodeById, setNodes } from '../../canvas/store'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { registerNodes } from '..'
import { addToLibrary } from './libraryEntries'
import { forgetUploadError, isUploading } from './nodeUploads'

// Two additions to the same library overlap here: both uploads are held back, then released one
// after the other, to check the busy state and the final contents.
registerNodes()

/** The running uploads. Each ends when its function is called. */
const arrivals: (() => void)[] = []
const upload = async ({ name = '' }) => {
	// The upload hangs until the test calls the stored `resolve`, so the test decides when each
	// file arrives.
	await new Promise<void>((resolve) => arrivals.push(resolve))
	return { assetUrl: `vellora-asset://asset/${name}`, path: '', fileId: name, mimeType: 'image/png', sizeBytes: 1 }
}
answerPages({ assets: { acceptedMimeTypes: () => ['image/png'], upload } })

/** Chooses a picture for the library like a user. */
function add(name: string): Promise<void> {
	vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
		// An own property hides the input's built-in `files`, which takes nothing but a
		// `FileList`.
		Object.defineProperty(this, 'files', { value: [new File(['x'], name, { type: 'image/png' })] })
		this.dispatchEvent(new Event('change'))
	})
	return addToLibrary('l')
}

test('a library is still being filled until the last of the files has come', async () => {
	useWorkspace.setState({ isOpen: true })
	setNodes([{ id: 'l', type: 'asset_library', label: 'l', x: 0, y: 0, width: 9, height: 9, layerId: '' }])
	const first = add('a.png')
	const second = add('b.png')
	await vi.waitFor(() => expect(arrivals).toHaveLength(2))
	arrivals.shift()!()
	await first
	// The second upload is still waiting, so forgetting an error must not end the busy state.
	forgetUploadError('l')
	expect(isUploading('l')).toBe(true)
	arrivals.shift()!()
	await second
	expect(isUploading('l')).toBe(false)
	// Two ids show that the second result was added to the first instead of replacing it.
	expect(nodeById('l')?.data?.fileIds).toHaveLength(2)
})
