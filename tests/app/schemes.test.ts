/*
 * Starts the bare desktop shell with one custom scheme and checks what a page can do with the
 * files behind it. `openPage` writes a small page, opens it and returns a function that runs code
 * inside it; the handler given to it maps an address to a path and a type. The test collects its
 * findings in the page in one run and compares them in one step. `wave` makes the long sound for
 * seeking and for the players that stay open.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type SchemeHandler, Shell } from '../../main/shell'
import { newUserData } from './startApp'

declare const bridge: { fileUtils: { readableUrl(url: string): string } }
/** The `import()` of the page. The test runner would replace one that is written here. */
declare const load: (url: string) => Promise<{ default: unknown }>

const MINUTES = 20
const RATE = 8000

/** A long silent sound. It is so large that players only load the parts that they need. */
function wave(): Buffer {
	const head = Buffer.alloc(44)
	// 20 minutes of 60 seconds, 8000 samples a second and 2 bytes a sample make 19,200,000 bytes.
	// They are zero, which is silence in 16-bit sound.
	const samples = Buffer.alloc(MINUTES * 60 * RATE * 2)
	head.write('RIFF....WAVEfmt ', 'latin1')
	// The size in a RIFF header counts what follows its first 8 bytes: the other 36 of the 44
	// header bytes, and the samples.
	head.writeUInt32LE(samples.length + 36, 4)
	// Five little-endian numbers go to offsets 16 to 32. Two of them hold a pair of 16-bit fields:
	// `0x1_0001` is format 1 (PCM) with 1 channel, `0x10_0002` is 2 bytes a frame with 16 bits a
	// sample.
	for (const [at, value] of [16, 0x1_0001, RATE, RATE * 2, 0x10_0002].entries()) head.writeUInt32LE(value, 16 + at * 4)
	head.write('data', 36)
	head.writeUInt32LE(samples.length, 40)
	return Buffer.concat([head, samples])
}

/** Opens a page in the desktop shell without the rest of the app. */
async function openPage(answer: SchemeHandler) {
	vi.stubEnv('DISPLAY', '')
	vi.stubEnv('WAYLAND_DISPLAY', '')
	const folder = newUserData()
	writeFileSync(join(folder, 'index.html'), '<!doctype html><script>const load = (url) => import(url)</script>')
	const shell = await Shell.start({
		name: 'Trial',
		userDataDir: folder,
		pagesDir: folder,
		bridgeScript: readFileSync(join(import.meta.dirname, '../../dist/bridge/bridge.js'), 'utf8'),
		bridgeName: 'bridge',
		allowlist: { invoke: [], send: [], sendSync: [], event: [] },
		pageFacts: () => ({}),
		schemes: { 'trial-file': answer },
		accelerators: {},
		gpu: false,
		args: [],
	})
	// Registered before the window opens, so the shell also ends if one of the next steps fails.
	onTestFinished(() => shell?.end())
	const size = { width: 800, height: 600, minWidth: 100, minHeight: 100 }
	const window = await shell!.openWindow({ role: '', title: '', background: '#fff', mayNavigate: () => true, ...size })
	await window.load(`${shell!.origin}/index.html`)
	// The function travels as its source text. It can use globals of the page such as `bridge` and
	// `load`, but no variable of the test, and its result must survive being copied as JSON.
	return async (body: () => Promise<unknown>) => {
		const options = { expression: `(${body})()`, awaitPromise: true, returnByValue: true }
		const answer = await window.call<{ result: { value?: unknown }; exceptionDetails?: object }>(
			'Runtime.evaluate',
			options,
		)
		// An exception in the page is returned and not thrown, so it shows up as the differing
		// value in the comparison.
		return answer.exceptionDetails ?? answer.result.value
	}
}

test('pages show and read the files of a custom scheme, and seek in long ones', async () => {
	const folder = newUserData()
	const red = { create: { width: 4, height: 2, channels: 3 as const, background: '#f00' } }
	await sharp(red).png().toFile(join(folder, 'a b.png'))
	writeFileSync(join(folder, 'long.wav'), wave())
	writeFileSync(join(folder, 'module.js'), 'export default import.meta.url.length > 0')
	const types: Record<string, string> = { png: 'image/png', wav: 'audio/wav', js: 'text/javascript' }
	const asked: string[] = []
	const run = await openPage(({ url }) => {
		asked.push(url)
		const name = decodeURIComponent(new URL(url).pathname.slice(1))
		return { path: join(folder, name), type: types[name.split('.').pop()!]! }
	})

	const seen = await run(async () => {
		const { readableUrl } = bridge.fileUtils
		const picture = async (src: string, crossOrigin: string | null = null) => {
			const image = Object.assign(new Image(), { crossOrigin, src })
			await image.decode()
			return image
		}
		const shown = await picture('trial-file://files/a%20b.png?w=320')
		// Reading pixels back throws if a picture of another origin was drawn without CORS. That
		// is why this one is loaded as `anonymous` from the readable address.
		const surface = document.createElement('canvas').getContext('2d')!
		surface.drawImage(await picture(readableUrl('trial-file://files/a%20b.png'), 'anonymous'), 0, 0)

		const sound = Object.assign(new Audio('trial-file://files/long.wav'), { preload: 'metadata' })
		await new Promise((resolve) => sound.addEventListener('loadedmetadata', resolve, { once: true }))
		// The sound lasts 1200 seconds, so this jumps to 1190, far from the part that is loaded
		// first.
		sound.currentTime = sound.duration - 10
		await new Promise((resolve) => sound.addEventListener('seeked', resolve, { once: true }))

		// Players keep their connections open while they are paused. Other requests must not wait for them.
		const players = Array.from({ length: 6 }, (_, index) => new Audio(`trial-file://files/long.wav?${index}`))
		await Promise.all(
			players.map((player) => new Promise((resolve) => player.addEventListener('canplaythrough', resolve))),
		)
		// Browsers commonly allow six HTTP/1.1 connections to a host, as many as there are
		// players. The new query makes this an address that was not loaded before.
		await picture('trial-file://files/a%20b.png?late')

		const missing = await fetch(readableUrl('trial-file://files/missing.png'))
		const module = await load(readableUrl('trial-file://files/module.js'))
		return {
			width: shown.naturalWidth,
			pixel: [...surface.getImageData(0, 0, 1, 1).data],
			sound: [sound.duration, sound.currentTime],
			missing: missing.status,
			module: module.default,
			others: readableUrl('https://example.com/a.png'),
		}
	})
	expect(seen).toEqual({
		width: 4,
		pixel: [255, 0, 0, 255],
		sound: [MINUTES * 60, MINUTES * 60 - 10],
		missing: 404,
		module: true,
		others: 'https://example.com/a.png',
	})
	// The handler gets the address as the page wrote it, with its escapes and its query.
	expect(asked[0]).toBe('trial-file://files/a%20b.png?w=320')
})
