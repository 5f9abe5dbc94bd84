// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { ACCENT_CSS_VARS, startAccent, storeAccent } from './accent'

const root = document.documentElement
const primary = () => root.style.getPropertyValue('--primary')
/** Makes a change and waits until observers have been told about it. */
const after = (change: () => void) => {
	change()
	// Mutation observers run as microtasks, so they are done before a timeout fires.
	return new Promise((resolve) => setTimeout(resolve))
}

test('the stored accent follows the look and steps back while a plugin theme is on', async () => {
	storeAccent('emerald')
	startAccent()
	expect(primary()).toBe('oklch(0.55 0.14 163)')
	await after(() => root.classList.add('dark'))
	expect(primary()).toBe('oklch(0.7 0.14 163)')
	// The attribute marks a plugin theme as active, so the inline accent properties must go.
	await after(() => root.setAttribute('data-theme', 'night'))
	expect(ACCENT_CSS_VARS.map((name) => root.style.getPropertyValue(name)).join('')).toBe('')
	// `pink` is not in the palette, so loading falls back to violet. The `dark` class is still
	// set, which is why the dark tone of violet is expected.
	localStorage.setItem('vellora:theme-accent', 'pink')
	await after(() => root.removeAttribute('data-theme'))
	expect(primary()).toBe('oklch(0.65 0.2 290.8)')
})
