/*
 * Checks that two projects keep their scripts and films apart, starting from data in which they
 * shared one storyboard. A film is made and a scene added for 'sea', with a switch to 'city' while
 * the scene is still being read; each result must stay with its own project. The same is then
 * checked after a restart and through an outside agent over MCP. Local servers play the video
 * vendor and the text model.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Client } from '@modelcontextprotocol/sdk/client/index.js'
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ScriptRecord } from '../../packages/shared'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { chatCompletions } from './vendors/chatCompletions'
import { minimaxVideo } from './vendors/minimaxVideo'
import { readScene } from './vendors/sceneReader'
import { startVendor } from './vendors/startVendor'

const shot = (desc: string) => ({
	...{ desc, number: 1, durationSec: 4, shotType: 'ws', movement: 'pan', lens: null },
	...{ characters: [], dialogue: [], narration: [], props: [] },
})
/**
 * Builds a script of one scene with one shot; the raw text is the heading and the description on
 * two lines.
 */
const script = (id: string, heading: string, desc: string) => {
	const scene = { index: 0, heading, summary: '', location: '', characters: [], timeOfDay: 'DAY', beats: [] }
	const rawText = `${heading}\n${desc}`
	const result = { title: id, scenes: [{ ...scene, text: rawText, shots: [shot(desc)] }] }
	return { id, createdAt: 1, updatedAt: 1, rawText, result }
}

/** Writes the data of a user with two projects from a time when all projects shared one storyboard. */
function userWithTwoProjects(): string {
	const userData = newUserData()
	settleUser(userData)
	const write = (name: string, value: unknown) => writeFileSync(join(userData, name), JSON.stringify(value))
	const node = { id: 'script', type: 'script', label: 'Board', layerId: 'main', x: 80, y: 60, width: 900, height: 640 }
	const layers = [{ id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }]
	// Both canvases have a node with the id 'script', and just its data tells whose script it
	// shows. The last checks of the test rely on this.
	const projects = ['sea', 'city'].map((id) => {
		const data = { scriptId: id, rawText: id === 'sea' ? 'EXT. SEA\nWaves.' : 'INT. TRAM\nRain.', stage: 'shots' }
		write(`canvas-on-${id}.json`, { nodes: [{ ...node, data }], edges: [], layers })
		return { id, name: id, createdAt: 1, canvases: [{ id: `on-${id}`, name: '', createdAt: 1 }] }
	})
	write('projects-and-canvases.json', { projects, activeProjectId: 'sea', activeCanvasId: 'on-sea', updatedAt: 1 })
	// One list holds the scripts of both projects, and no record says which project it belongs to.
	write('scripts.json', [script('city', 'INT. TRAM', 'Rain.'), script('sea', 'EXT. SEA', 'Waves.')])
	return userData
}

const open = (page: Page, projectId: string) => call(page, 'canvas.setActive', { projectId })
/**
 * Gives the address of the film for one shot, or undefined if the project has none. Both projects
 * are asked for the same key, so the shot id alone cannot keep their films apart.
 */
const filmOf = async (page: Page, projectId: string) =>
	(await call<Record<string, string>>(page, 'project.getStoryboardFrames', { projectId }))['EP01-S01-001:-1']
const headingsOf = async (page: Page, projectId: string) =>
	(await call<ScriptRecord>(page, 'scripts.latestForProject', { projectId })).result.scenes.map(
		({ heading }) => heading,
	)

test('each project has its own film, whatever is open when it is made, also for agents and after a restart', {
	timeout: 120_000,
}, async () => {
	const films = await startVendor(minimaxVideo({ apiKey: 'key' }))
	const read = chatCompletions({ apiKey: 'key', reply: readScene })
	// Each reply comes 1.5 seconds late, which leaves time to open the other project before the
	// script has been read.
	const reader = await startVendor((request) => ({ ...read(request), afterMs: 1500 }))
	onTestFinished(films.close)
	onTestFinished(reader.close)
	const userData = userWithTwoProjects()
	const { app, page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'films', type: 'minimax', apiKey: 'key', apiHost: `${films.url}/v1` })
	const provider = { id: 'reader', type: 'custom', apiKey: 'key', apiHost: `${reader.url}/v1` }
	await call(page, 'providers.upsert', { ...provider, models: [{ modelId: 'm', caps: ['Text'] }] })
	await call(page, 'routes.set', { task: 'text', providerId: 'reader', modelId: 'm' })

	await sees(page, 'Waves.')
	const order = { type: 'video_gen', providerId: 'films', model: 'MiniMax-Hailuo-02', prompt: 'Waves' }
	// The order names the project 'default', which is not among the projects in the data. The film
	// must still end up with 'sea', the project that is open.
	await call(page, 'jobs.enqueue', { ...order, shotId: 'EP01-S01-001', projectId: 'default' })
	await vi.waitFor(async () => expect(await filmOf(page, 'sea')).toMatch(/^vellora-asset:/), { timeout: 60_000 })

	await press(page, '① 解析', 'tab')
	const field = await page.waitForSelector('textarea[aria-label="剧本"]')
	await field!.click()
	// The click may put the caret anywhere in the script; Control+End moves it to the end, so that
	// the new scene follows the old one.
	await page.keyboard.down('Control')
	await page.keyboard.press('End')
	await page.keyboard.up('Control')
	await page.keyboard.sendCharacter('\n\nEXT. BEACH\nSand.')
	// The label counts one scene: the first is unchanged, and just the beach has to be read.
	await press(page, '更新 1 场')
	// Switches away while the reader is still at work. Its result must go to 'sea', not to the
	// project now on screen.
	await open(page, 'city')
	await sees(page, 'Rain.')
	await vi.waitFor(async () => expect(await headingsOf(page, 'sea')).toEqual(['EXT. SEA', 'EXT. BEACH']), 15_000)
	expect(await headingsOf(page, 'city')).toEqual(['INT. TRAM'])
	expect(await call(page, 'jobs.listShotFilms', { projectId: 'sea' })).toHaveLength(1)
	expect(await call(page, 'jobs.listShotFilms', { projectId: 'city' })).toEqual([])
	expect(await filmOf(page, 'city')).toBeUndefined()

	await call(page, 'canvas.project.create', { name: 'New' })
	// Neither the order sent under this name nor the new project may have given 'default' a
	// script.
	expect(await call(page, 'scripts.latestForProject', { projectId: 'default' })).toBe(null)

	await app.quit()
	// The settings file is in place before the second start; connectAgent later looks for the
	// app's entry in it.
	writeFileSync(join(userData, '.claude.json'), '{}')
	const later = (await openCanvas(userData)).page
	await open(later, 'sea')
	await later.waitForSelector('[data-node-id="script"]')
	await press(later, '④ 镜头', 'tab')
	await later.waitForSelector('[aria-label="播放视频"]')
	expect([await headingsOf(later, 'sea'), await headingsOf(later, 'city')]).toEqual([
		['EXT. SEA', 'EXT. BEACH'],
		['INT. TRAM'],
	])
	const agent = await connectAgent(userData)
	const { scripts } = await agent('read_project')
	expect(scripts).toContainEqual(expect.objectContaining({ projectId: 'sea', id: 'sea', sceneCount: 2 }))
	expect(scripts).toContainEqual(expect.objectContaining({ projectId: 'city', id: 'sea', sceneCount: 1 }))
	// The same node id is asked for twice. The answer follows the open project: two scenes for
	// 'sea', then one for 'city'.
	expect((await agent('read_node', { node: 'script' })).script).toMatchObject({ sceneCount: 2 })
	await open(later, 'city')
	expect((await agent('read_node', { node: 'script' })).script).toMatchObject({ sceneCount: 1 })
})

/** Connects an agent outside the app, with the entry in the settings of Claude Code. */
async function connectAgent(userData: string) {
	// Tries again as long as anything fails: the file cannot be parsed, it has no mcpServers yet,
	// or the entry is absent. The rejected promise turns an absent entry into such a failure.
	const entry = await vi.waitFor(() => {
		const { mcpServers } = JSON.parse(readFileSync(join(userData, '.claude.json'), 'utf8'))
		return mcpServers['vellora-canvas'] ?? Promise.reject(new Error('Not registered yet'))
	}, 15_000)
	const client = new Client({ name: 'outside', version: '1' })
	// Starts the command from the entry as a child process and talks to it over its standard input
	// and output.
	await client.connect(new StdioClientTransport(entry))
	onTestFinished(() => client.close())
	// Calls one tool and unpacks its answer: the first content item holds JSON as text, and the
	// caller gets its result field.
	return async (name: string, input = {}) => {
		const { content } = await client.callTool({ name, arguments: input })
		const [{ text }] = content as [{ text: string }]
		return JSON.parse(text).result
	}
}
