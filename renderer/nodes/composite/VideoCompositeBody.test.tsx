// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { CanvasEdge, CanvasNode, NodeData } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { setBoard } from '../../canvas/store'
import { LocaleProvider } from '../../core/locale'
import { registerNodes } from '..'
import { VideoCompositeBody } from './VideoCompositeBody'

registerNodes()

const SECONDS: Record<string, number> = { 'verse.mp4': 4, 'chorus.mp4': 62, 'song.mp3': 70 }

test('a composite tells how long its films and its sounds are, and which are still to come', async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	answerPages({ merge: { available: () => ({ available: true, reason: '', installHint: '' }) } })
	vi.stubGlobal(
		'ResizeObserver',
		class {
			observe() {}
			disconnect() {}
		},
	)
	vi.stubGlobal(
		'Audio',
		class {
			duration = 0
			onloadedmetadata = () => {}
			set src(url: string) {
				this.duration = SECONDS[url]!
				queueMicrotask(this.onloadedmetadata)
			}
		},
	)
	const node = (id: string, type: string, data: NodeData = {}): CanvasNode => {
		return { id, type, label: id, x: 0, y: 0, width: 320, height: 280, layerId: 'l', data }
	}
	const film = node('film', 'video_composite')
	const sources = [
		node('Verse', 'video', { videoUrl: 'verse.mp4' }),
		node('Chorus', 'video', { videoUrl: 'chorus.mp4', status: 'active', jobId: 'again' }),
		node('Waltz', 'gen_music', { assetUrl: 'song.mp3', status: 'queued', jobId: 'next' }),
		node('Bridge', 'video', { status: 'failed' }),
		node('Notes', 'prompt', { status: 'active' }),
	]
	const edges = sources.map(({ id }) => ({ id, sourceId: id, targetId: 'film' }) as CanvasEdge)
	setBoard({ nodes: [film, ...sources], edges })
	render(<VideoCompositeBody node={film} onUpdate={() => {}} />, { wrapper: LocaleProvider })
	expect(await screen.findByText('Videos 1:06 · audio 1:10')).toBeTruthy()
	expect(screen.getByText('Still being made: Chorus, Waltz')).toBeTruthy()
	expect(screen.getByText('Nothing in it yet: Bridge')).toBeTruthy()
})
