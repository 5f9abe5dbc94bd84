// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CanvasEdge, CanvasNode, NodeData } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { setBoard } from '../../canvas/store'
import { LocaleProvider } from '../../core/locale'
import { registerNodes } from '..'
import { VideoCompositeBody } from './VideoCompositeBody'

// Runs once for the module, ahead of both tests, because the board below consists of registered
// node types.
registerNodes()

/**
 * Lengths in seconds for addresses without a number. Other addresses tell their own length, so
 * `8.mp4` lasts 8 seconds and `5.6.mp3` lasts 5.6.
 */
const SECONDS: Record<string, number> = { 'verse.mp4': 4, 'chorus.mp4': 62, 'song.mp3': 70 }

beforeEach(() => {
	// The tests look for English sentences, so the locale is set before anything renders.
	localStorage.setItem('vellora:locale', 'en-US')
	answerPages({ merge: { available: () => ({ available: true, reason: '', installHint: '' }) } })
	vi.stubGlobal(
		'ResizeObserver',
		class {
			observe() {}
			disconnect() {}
		},
	)
	// jsdom loads no media, so this player makes up a length as soon as `src` is set. The handler
	// is read at that moment and called in a microtask: it must be assigned before `src`, or the
	// empty default runs instead.
	vi.stubGlobal(
		'Audio',
		class {
			duration = 0
			onloadedmetadata = () => {}
			set src(url: string) {
				this.duration = SECONDS[url] ?? Number.parseFloat(url)
				queueMicrotask(this.onloadedmetadata)
			}
		},
	)
})
// Each row of the second test looks for the same picture line, and `getByText` throws if a
// composite of an earlier row is still in the document.
afterEach(cleanup)

const node = (id: string, type: string, data: NodeData = {}): CanvasNode => {
	return { id, type, label: id, x: 0, y: 0, width: 320, height: 280, layerId: 'l', data }
}

/**
 * Fills the board before rendering, as the composite finds its sources through the wires. Each
 * wire borrows the id of its source.
 */
function show(sources: CanvasNode[]) {
	const film = node('film', 'video_composite')
	const edges = sources.map(({ id }) => ({ id, sourceId: id, targetId: 'film' }) as CanvasEdge)
	setBoard({ nodes: [film, ...sources], edges })
	render(<VideoCompositeBody node={film} onUpdate={() => {}} />, { wrapper: LocaleProvider })
}

// The films last 4 + 62 + 8 = 74 seconds, or 1:14. Waltz and Encore hold the same song of 70
// seconds, which counts once as 1:10. Notes is active too, but gives no file and so isn't named.
test('a composite tells how long its films and its sounds are, which are still to come, and which are old', async () => {
	show([
		node('Verse', 'video', { videoUrl: 'verse.mp4' }),
		node('Chorus', 'video', { videoUrl: 'chorus.mp4', status: 'active', jobId: 'again' }),
		node('Waltz', 'gen_music', { assetUrl: 'song.mp3', status: 'queued', jobId: 'next' }),
		node('Bridge', 'video', { status: 'failed' }),
		node('Reprise', 'video', { videoUrl: '8.mp4', status: 'failed' }),
		node('Encore', 'gen_music', { assetUrl: 'song.mp3', status: 'failed' }),
		node('Speech', 'audio', { prompt: 'Once more, then.', status: 'failed' }),
		node('Notes', 'prompt', { status: 'active' }),
	])
	// Only this line has to be awaited, because the lengths arrive after the first render.
	expect(await screen.findByText('Videos 1:14 · audio 1:10')).toBeTruthy()
	expect(screen.getByText('Still being made: Chorus, Waltz')).toBeTruthy()
	expect(screen.getByText('Nothing in it yet: Bridge, Once more, then.')).toBeTruthy()
	expect(screen.getByText('Not made anew: Reprise, Encore')).toBeTruthy()
})

// In the last row the second sentence can't start with its clip at 3 seconds, as the first one
// lasts until 4. It therefore ends at 4 + 6 = 10.
test.each([
	['one that outlasts its clip by a word', [5], [5.6], 'Videos 0:05.0 · speech 0:05.6'],
	['one with each clip, and one after the last', [3, 5], [2, 2, 1.5], 'Videos 0:08 · speech 0:06'],
	['one that keeps the next waiting', [3, 5], [4, 6], 'Videos 0:08 · speech 0:10'],
])('a composite tells when its speech ends, whatever song lies below: %s', async (_what, clips, sentences, told) => {
	const spoken = { text: 'Rain', voice: 'narrator', speed: '1.0x' }
	show([
		node('Song', 'audio', { audioUrl: 'song.mp3' }),
		node('Drawing', 'image', { imageUrl: 'drawing.png' }),
		...clips.map((seconds, index) => node(`clip-${index}`, 'video', { videoUrl: `${seconds}.mp4` })),
		...sentences.map((seconds, index) => node(`voice-${index}`, 'audio', { audioUrl: `${seconds}.mp3`, spoken })),
	])
	expect(await screen.findByText(told)).toBeTruthy()
	expect(screen.getByText('Not in the film: 1 picture')).toBeTruthy()
})
