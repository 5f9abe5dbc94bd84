// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { nodeElements, setNodes } from '../../canvas/store'
import { registerNodes } from '..'
import { arrive } from './arrive'

registerNodes()

test('a film that plays while the next one arrives is not heard a second time', async () => {
	// jsdom can't animate. As `onfinish` is never called on this object, the copy also stays in
	// the card.
	const animation = { cancel: () => {} } as Animation
	Element.prototype.animate = () => animation
	vi.stubGlobal('matchMedia', () => ({ matches: true }))
	setNodes([{ id: 'a', type: 'video', label: 'a', x: 0, y: 0, width: 9, height: 9, layerId: '' }])
	const card = document.createElement('div')
	card.innerHTML = '<div class="node-box"><video autoplay></video></div>'
	nodeElements.set('a', card)
	await arrive('a', async () => {
		// Runs while the copy covers the card. With the box empty, `arrive` has no file to wait
		// for afterwards.
		card.firstElementChild!.innerHTML = ''
		expect(card.querySelector('.node-past video')).toMatchObject({ autoplay: false })
	})
})
