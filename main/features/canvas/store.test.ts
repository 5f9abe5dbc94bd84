/*
 * Checks that an interrupted write leaves neither half a file nor scraps. One test kills real
 * processes while they save a board; the others leave a load unfinished, run the cleanup or the
 * exit listeners, and look at what remains in a fresh folder.
 */
import { spawn } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { expect, onTestFinished, test, vi } from 'vitest'
import { removeUnfinishedWrites } from '../../core/jsonFile'
import { writeWhole } from '../../core/writeWhole'

/**
 * Each node carries its round, so a file mixed from two rounds would show. `started` is sent only
 * after the first whole write, so there is a board to read however early the kill comes.
 */
const WRITE_WITHOUT_END = `
	const { writeBoardFile } = await import(process.argv[1])
	for (let round = 0; ; round++) {
		const nodes = Array.from({ length: 3000 }, (_, index) => ({ id: String(index), round, text: 'x'.repeat(200) }))
		await writeBoardFile({ nodes, edges: [], layers: [] }, 'c')
		if (round === 0) process.stdout.write('started')
	}`

test('a process killed while it writes leaves a whole board, and no scraps once the next one has started', async () => {
	const folder = mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'kill-'))
	await build({
		configFile: false,
		logLevel: 'silent',
		ssr: { noExternal: true },
		build: {
			ssr: fileURLToPath(new URL('store.ts', import.meta.url)),
			outDir: join(folder, 'built'),
			rollupOptions: { output: { entryFileNames: 'store.mjs' } },
		},
	})
	// The delays run from 0 to 21 ms, so that the kills hit different points of a write.
	for (let kill = 0; kill < 8; kill++) {
		const args = ['--input-type=module', '-e', WRITE_WITHOUT_END, join(folder, 'built/store.mjs')]
		const child = spawn(process.execPath, args, { env: { ...process.env, VELLORA_USER_DATA: folder } })
		// Otherwise the endless process would stay if the test fails.
		onTestFinished(() => void child.kill('SIGKILL'))
		const ended = new Promise((resolve) => child.once('exit', resolve))
		await new Promise((resolve) => child.stdout.once('data', resolve))
		await wait(kill * 3)
		child.kill('SIGKILL')
		await ended
		const { nodes } = JSON.parse(readFileSync(join(folder, 'canvas-c.json'), 'utf8'))
		expect(nodes).toHaveLength(3000)
		expect(new Set(nodes.map((node: { round: number }) => node.round)).size).toBe(1)
	}
	await removeUnfinishedWrites(folder)
	expect(readdirSync(folder).sort()).toEqual(['built', 'canvas-c.json'])
}, 120_000)

test('what a killed process had begun to load is gone once the next one has started, which keeps its own', async () => {
	const folder = mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'loads-'))
	await writeWhole(join(folder, 'film.mp4'), async (unfinished) => {
		// The unfinished file's name holds the process id. With another id it passes for the scrap
		// of a killed process, and only that one may go: `writeWhole` still needs its own.
		const ofAnother = basename(unfinished).replace(String(process.pid), '1')
		for (const path of [unfinished, join(folder, ofAnother)]) writeFileSync(path, '')
		await removeUnfinishedWrites(folder)
	})
	expect(readdirSync(folder)).toEqual(['film.mp4'])
})

test('an app that ends leaves nothing of what it was loading', async () => {
	const folder = mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'ends-'))
	const others = process.listeners('exit')
	// A fresh copy of the module registers its own exit listener, which isn't in the list taken
	// above. The loop below can thus call just the new one, without ending the test process.
	vi.resetModules()
	const { writeWhole } = await import('../../core/writeWhole')
	void writeWhole(join(folder, 'film.mp4'), async (unfinished) => {
		writeFileSync(unfinished, '')
		await new Promise(() => {})
	})
	expect(readdirSync(folder)).toHaveLength(1)
	// Nothing is awaited from here on: a real exit doesn't wait for promises either, so the
	// removal must be synchronous.
	for (const listener of process.listeners('exit')) if (!others.includes(listener)) listener(0)
	expect(readdirSync(folder)).toEqual([])
})
