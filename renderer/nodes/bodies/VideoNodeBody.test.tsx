// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CanvasNode } from '#shared'
import { setNodes, useCanvas } from '../../canvas/store'
import { LocaleProvider } from '../../core/locale'
import { VideoNodeBody } from './VideoNodeBody'

/**
 * Spread into the node below, because a `CanvasNode` needs a place and a layer, though these tests
 * don't depend on the values.
 */
const place = { x: 0, y: 0, width: 320, height: 180, layerId: 'a' }
const film: CanvasNode = { id: 'film', type: 'video', label: 'Rain', ...place, data: { videoUrl: '/rain.mp4' } }

beforeEach(() => {
	localStorage.setItem('vellora:locale', 'en-US')
	// The store and the `node` prop hold the same film, so code that looks the node up by its id
	// finds it too.
	setNodes([film])
	render(<VideoNodeBody node={film} onUpdate={() => {}} />, { wrapper: LocaleProvider })
})
afterEach(cleanup)

test('a press on Play moves nothing under the pointer: no bars, no view', () => {
	fireEvent.click(screen.getByRole('button', { name: 'Play' }))
	expect(screen.getByRole('button', { name: 'Pause' })).toBeTruthy()
	expect(useCanvas.getState().selectedNodeIds).toEqual([])
})

test('of a film that can only be heard here, people read why it is not seen', async () => {
	// The answer is a success, so the film counts as there and only its format can be to blame.
	vi.stubGlobal('fetch', async () => new Response('film'))
	const still = screen.getByLabelText<HTMLVideoElement>('Rain')
	// jsdom decodes no film, so the width stays 0, as it does where a browser plays only the
	// sound.
	expect(still.videoWidth).toBe(0)
	fireEvent.loadedMetadata(still)
	expect(await screen.findByText(/HEVC/)).toBeTruthy()
})
