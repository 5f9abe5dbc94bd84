// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { CanvasNode } from '#shared'
import { setNodes, useCanvas } from '../../canvas/store'
import { LocaleProvider } from '../../core/locale'
import { VideoNodeBody } from './VideoNodeBody'

test('who plays a film works on its node', () => {
	localStorage.setItem('vellora:locale', 'en-US')
	const place = { x: 0, y: 0, width: 320, height: 180, layerId: 'a' }
	const film: CanvasNode = { id: 'film', type: 'video', label: 'Rain', ...place, data: { videoUrl: '/rain.mp4' } }
	setNodes([film])
	render(<VideoNodeBody node={film} onUpdate={() => {}} />, { wrapper: LocaleProvider })
	fireEvent.click(screen.getByRole('button', { name: 'Play' }))
	expect(useCanvas.getState().selectedNodeIds).toEqual(['film'])
})
