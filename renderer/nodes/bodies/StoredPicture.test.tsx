// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { LocaleProvider } from '../../core/locale'
import { StoredPicture } from './StoredPicture'

// The stubbed `fetch` of one test must not answer in the next one, so it is taken back together
// with the rendered page.
afterEach(() => {
	cleanup()
	vi.unstubAllGlobals()
})

test('a picture that can not load says why, and comes back once it can', async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	// The stubs read `status` and `isThere` each time they are called, so the test can change what
	// the server and the picture do while the component stays mounted.
	let status = 404
	vi.stubGlobal('fetch', async () => new Response('?', { status }))
	let isThere = false
	vi.spyOn(HTMLImageElement.prototype, 'naturalWidth', 'get').mockImplementation(() => (isThere ? 4 : 0))
	vi.spyOn(HTMLImageElement.prototype, 'naturalHeight', 'get').mockImplementation(() => (isThere ? 4 : 0))
	// Assigning `src` fires the event in a microtask, so handlers that are attached right after
	// the assignment still get it.
	const load = vi.spyOn(Image.prototype, 'src', 'set').mockImplementation(function (this: HTMLImageElement) {
		queueMicrotask(() => this.dispatchEvent(new Event(isThere ? 'load' : 'error')))
	})
	const listen = vi.spyOn(window, 'addEventListener')
	const url = 'https://films.example.com/a.png'
	render(<StoredPicture url={url} width={100} height={100} alt="Cat" />, { wrapper: LocaleProvider })
	fireEvent.error(screen.getByAltText('Cat'))
	await screen.findByText('films.example.com does not deliver this file at the moment')
	await vi.waitFor(() => expect(listen).toHaveBeenCalledWith('online', expect.anything()))
	const goOnline = () => act(async () => void window.dispatchEvent(new Event('online')))
	// On a busy computer, the picture starts listening a moment after it has shown the error.
	await vi.waitFor(async () => {
		await goOnline()
		// The count only grows, so this passes only if some attempt ends at exactly two loads.
		expect(load).toHaveBeenCalledTimes(2)
	})
	expect(screen.queryByAltText('Cat')).toBeNull()
	// 206 is the usual answer to a request for a byte range. It makes `ok` true while the picture
	// still fails to load, so the reason changes from a missing file to an unreadable one.
	status = 206
	await goOnline()
	await screen.findByText(/^The file is there, but can't be shown here/)
	isThere = true
	await goOnline()
	expect(await screen.findByAltText('Cat')).toBeTruthy()
})

// The browser doesn't let pages fetch files from buckets, so the app can't find out whether the file is there.
test.each([
	['plan.TIFF?signature=1', /^The file is there, but can't be shown here/],
	['plan.png?signature=1', 'films.example.com does not deliver this file at the moment'],
])('of %s in a bucket it is said why it can not be seen', async (name, said) => {
	localStorage.setItem('vellora:locale', 'en-US')
	// With no answer to go by, the file's name decides. The query isn't part of the path, so
	// `plan.TIFF?signature=1` still counts as a TIFF, while a PNG could be shown and is therefore
	// reported as not delivered.
	vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
	const url = `https://films.example.com/${name}`
	render(<StoredPicture url={url} width={100} height={100} alt="Plan" />, { wrapper: LocaleProvider })
	fireEvent.error(screen.getByAltText('Plan'))
	await screen.findByText(said)
})
