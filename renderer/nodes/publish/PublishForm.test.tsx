// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CanvasEdge, CanvasNode, PublishAccount } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { nodeById, setBoard, useCanvas } from '../../canvas/store'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { LocaleProvider } from '../../core/locale'
import { usePublishLists } from '../../core/publishing/publishLists'
import { registerNodes } from '..'
import { pickFiles } from '../assets/pickFile'
import { PublishForm } from './PublishForm'

registerNodes()
// Vitest moves this call above the imports, so the form gets the mocked `pickFiles`, to which the
// last test gives its answers.
vi.mock('../assets/pickFile')

/**
 * One account is signed in and one is signed out, on different platforms, so a press on each chip
 * takes a different path.
 */
const accounts = [
	{ id: 'in', platform: 'douyin', label: 'Mei', tags: [] as string[], status: 'logged_in' },
	{ id: 'out', platform: 'bilibili', label: 'Lin', tags: [] as string[], status: 'logged_out' },
] as PublishAccount[]
const open = vi.fn(async (_request: object) => ({ accountId: 'out' }))
/**
 * The keys must begin with the platform and a colon, or `PlatformChoice` would offer no platforms.
 */
const adapters = (['douyin', 'bilibili'] as const).map((platform) => {
	return { key: `${platform}:video`, platform, kind: 'video' as const, homeUrl: '', hasLoginCheck: true }
})

/**
 * Reads the node from the store, so the form renders again after each change, as on a board. The
 * publish node therefore has to stay first in `nodes`.
 */
function Form() {
	const node = useCanvas(({ nodes }) => nodes[0])
	return node && <PublishForm node={node} onUpdate={() => {}} />
}

/**
 * The async `act` also lets promises that the click has started settle before the test goes on.
 */
const press = (name: RegExp) => act(async () => void fireEvent.click(screen.getByRole('button', { name })))
const dataOf = () => nodeById('n')?.data

beforeEach(async () => {
	// The tests look for English texts, so the locale is set before the form renders.
	localStorage.setItem('vellora:locale', 'en-US')
	answerPages({
		assets: {
			// Audio is accepted as an asset on purpose: the refusal of an audio file must then
			// come from the form itself.
			acceptedMimeTypes: () => ['image/png', 'video/mp4', 'audio/mpeg'],
			upload: ({ name = '', mimeType }) => ({
				assetUrl: `asset/${name}`,
				fileId: name,
				sizeBytes: 1,
				path: '',
				mimeType,
			}),
		},
		publish: {
			accounts: { list: () => accounts },
			adapters: () => adapters,
			tags: { list: () => [] },
			login: { open },
		},
	})
	// Starts with a signed-out account and an id that belongs to no account, which gets a chip
	// with its shortened id.
	const data = { publishAccounts: ['out', '12345678-gone'] }
	const node = { id: 'n', type: 'publish', label: '', x: 0, y: 0, width: 9, height: 9, layerId: 'layer-main', data }
	setBoard({ nodes: [node as CanvasNode], edges: [] })
	useWorkspace.setState({ isOpen: true })
	await act(async () => {
		render(
			<LocaleProvider>
				<Form />
			</LocaleProvider>,
		)
	})
})
afterEach(cleanup)

test('picked accounts can be taken off, also signed out or removed; one that is signed out is signed in first', async () => {
	// The picks go from `out, 12345678-gone` to `out, 12345678-gone, in`, then lose the removed id
	// and at last `out`.
	await press(/^Mei/)
	await press(/^12345678/)
	await press(/^Lin/)
	expect(dataOf()?.publishAccounts).toEqual(['in'])
	// The same chip now does something else: the account is no longer picked, so a press opens the
	// sign-in and leaves the picks alone.
	await press(/^Lin/)
	expect(open).toHaveBeenCalledWith({ platform: 'bilibili', accountId: 'out' })
	expect(dataOf()?.publishAccounts).toEqual(['in'])
	const why = 'li is signed in there in place of lin'
	// The error is stored under the account's id. The form shows it because it remembers whose
	// sign-in was opened last.
	await act(async () => usePublishLists.setState({ checkErrors: { out: why } }))
	expect(screen.getByText(why)).toBeTruthy()
})

test.each([
	['Mei', 'Mei'],
	['Mei and her harbour films', 'Mei and her harbour pictures'],
])('the accounts %j and %j are told apart by their platforms', async (label, other) => {
	// So far the names are Mei and Lin, so no platform is needed. The longer pair of names differs
	// late, but shares its first ten characters, "Mei and he", which is all that is compared.
	expect(screen.getByRole('button', { name: /^Mei/ }).textContent).not.toContain('Douyin')
	const namesakes = [
		{ ...accounts[0]!, label },
		{ ...accounts[1]!, label: other },
	]
	await act(async () => usePublishLists.setState({ accounts: namesakes }))
	const names = screen.getAllByRole('button', { name: /^Mei/ }).map(({ textContent }) => textContent)
	expect(names).toEqual([expect.stringContaining('Douyin'), expect.stringContaining('Bilibili')])
})

test('"Clear" beside the platforms clears them, also when only some are chosen', async () => {
	await press(/^Select all/)
	expect(dataOf()?.platforms).toEqual(['douyin', 'bilibili'])
	// Takes one of two platforms off. The button must still say "Clear", as one is left.
	await press(/Bilibili$/)
	expect(dataOf()?.platforms).toEqual(['douyin'])
	await press(/^Clear/)
	expect(dataOf()?.platforms).toEqual([])
})

test('wired films that a post would lack, or show in an old version, are named', async () => {
	const film = (id: string, data: object) => ({ ...nodeById('n')!, id, type: 'video', label: id, data })
	const videoUrl = 'vellora-asset://asset/sea.mp4'
	// One film for each case: Sea has a video but its last run failed, Hills has no video, and
	// Rain has one while a new one is being made.
	const films = [
		film('Sea', { videoUrl, status: 'failed' }),
		film('Hills', {}),
		film('Rain', { videoUrl, status: 'active' }),
	]
	const edges = films.map(({ id }) => ({ id, sourceId: id, targetId: 'n' }) as CanvasEdge)
	await act(async () => setBoard({ nodes: [nodeById('n')!, ...films], edges }))
	for (const text of ['Not made anew: Sea', 'Nothing in it yet: Hills', 'Still being made: Rain'])
		expect(screen.getByText(text)).toBeTruthy()

	const refusal = /^"Rain" is still being made/
	await press(/^Publish/)
	expect(screen.getByText(refusal)).toBeTruthy()
	// `slice(2)` keeps only the wire from Rain, which is now finished. The refusal must go without
	// another press on the button.
	await act(async () => setBoard({ nodes: [nodeById('n')!, film('Rain', { videoUrl })], edges: edges.slice(2) }))
	expect(screen.queryByText(refusal)).toBeNull()
})

test('added files arrive together, or none of them', async () => {
	const file = (name: string, type: string) => new File(['x'], name, { type })
	const files = [file('a.png', 'image/png'), file('b.mp4', 'video/mp4')]
	// The bad file comes last, so the two good ones are through their upload when it is refused.
	vi.mocked(pickFiles).mockResolvedValueOnce([...files, file('c.mp3', 'audio/mpeg')])
	await press(/Add images/)
	expect(await screen.findByText(/c\.mp3 can't be published/)).toBeTruthy()
	expect(dataOf()).not.toHaveProperty('extraImages')

	vi.mocked(pickFiles).mockResolvedValueOnce(files)
	await press(/Add images/)
	expect(dataOf()).toMatchObject({
		extraImages: [{ name: 'a.png', url: 'asset/a.png', type: 'image/png' }],
		extraVideos: [{ name: 'b.mp4', url: 'asset/b.mp4', type: 'video/mp4' }],
	})
})
