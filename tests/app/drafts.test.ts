/*
 * Takes a script node through parsing, redrafting, undo and a restart, and counts the requests to
 * the text model to tell which scenes were read again. userWith stores the screenplay in new user
 * data, startReader sets up a local text model, and write replaces the draft in the node. Films
 * are kept in frames whose keys name a scene and a shot. filmsOf joins these frames with the
 * latest script, so that the films can be compared before and after a draft.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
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

/**
 * Even places are English and odd ones Chinese, so both kinds of heading are read: place 0 gives
 * "1 INT. HOUSE 0 - DAY" and place 1 gives "第2场 门口1 夜 内". The place is also part of each line, so
 * no two scenes have the same text.
 */
const scenes = Array.from({ length: 12 }, (_, index): string => {
	const lines = Array.from({ length: 6 }, (_, line) =>
		index % 2 ? `第${line}个人走过门口${index}。` : `Person ${line} looks at the street, ${index}.`,
	)
	const heading = index % 2 ? `第${index + 1}场 门口${index} 夜 内` : `${index + 1} INT. HOUSE ${index} - DAY`
	return [heading, ...lines].join('\n')
})
const screenplay = (parts: string[]) => `THE LIGHTHOUSE\nby Mei\n\n${parts.join('\n\n')}`

/** Writes the data of a user whose canvas has a script node with this text. */
function userWith(rawText: string): string {
	const node = { id: 'script', type: 'script', label: 'Board', layerId: 'main', x: 80, y: 60, width: 900, height: 640 }
	const layer = { id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }
	const userData = newUserData()
	settleUser(userData, { nodes: [{ ...node, data: { rawText } }], edges: [], layers: [layer] })
	return userData
}

/** Starts a stand-in for a text model that reads scenes, and chooses it for texts. */
async function startReader(page: Page, afterMs = 0) {
	// The delay is added to each answer of the reader. The test that kills the app uses it to
	// catch the parse halfway.
	const read = chatCompletions({ apiKey: 'key', reply: readScene })
	const reader = await startVendor((request) => ({ ...read(request), afterMs }))
	onTestFinished(reader.close)
	const provider = { id: 'reader', type: 'custom', apiKey: 'key', apiHost: `${reader.url}/v1` }
	await call(page, 'providers.upsert', { ...provider, models: [{ modelId: 'm', caps: ['Text'] }] })
	await call(page, 'routes.set', { task: 'text', providerId: 'reader', modelId: 'm' })
	return reader
}

async function write(page: Page, text: string): Promise<void> {
	await press(page, '① 解析', 'tab')
	const field = await page.waitForSelector('textarea[aria-label="剧本"]')
	await field!.click()
	// Selecting everything first makes the new text replace the old draft. Control must be up
	// again before the text is put in.
	await page.keyboard.down('Control')
	await page.keyboard.press('a')
	await page.keyboard.up('Control')
	await page.keyboard.sendCharacter(text)
}

const latestScript = (page: Page) => call<ScriptRecord>(page, 'scripts.latestForProject', { projectId: 'default' })
const readFrames = (page: Page) =>
	call<Record<string, string>>(page, 'project.getStoryboardFrames', { projectId: 'default' })

/**
 * The index counts from 0 and the scene number from 1: filmKey(9, 2) gives EP01-S10-002:-1. The
 * fixed zeros suit shot numbers of one digit.
 */
const filmKey = (index: number, shot: number) => `EP01-S${String(index + 1).padStart(2, '0')}-00${shot}:-1`

/** The films of each scene, in the order of the scenes. */
async function filmsOf(page: Page): Promise<string[]> {
	const [{ result }, frames] = await Promise.all([latestScript(page), readFrames(page)])
	// A shot without a film is written as 'none', so a gap shows at its place and isn't skipped.
	return result.scenes.map(({ index, shots }) =>
		shots.map(({ number }) => frames[filmKey(index, number!)] ?? 'none').join(' '),
	)
}

test('the next draft reads two scenes of twelve; all others keep their films, also one that is still being made', {
	timeout: 120_000,
}, async () => {
	const { page } = await openCanvas(userWith(screenplay(scenes)))
	const reader = await startReader(page)
	// Breaks off the first request, which the parse must get over without help.
	reader.answerNext({ hangUp: true })
	await press(page, '智能解析')
	await sees(page, '12 场 / 24 镜')
	// The first scene was sent twice.
	expect(reader.requests).toHaveLength(13)

	const films = await startVendor(minimaxVideo({ apiKey: 'key' }))
	onTestFinished(films.close)
	const provider = { id: 'films', type: 'minimax', name: 'films', apiKey: 'key', apiHost: `${films.url}/v1` }
	await call(page, 'providers.upsert', provider)
	const keys = scenes.flatMap((_, index) => [filmKey(index, 1), filmKey(index, 2)])
	// The last shot gets no stored film. Its film is ordered as a job below and is still being
	// made when the draft changes.
	const late = keys.at(-1)!
	const entries = keys.slice(0, -1).map((key) => ({ key, value: `film of ${key}` }))
	await call(page, 'project.setStoryboardFrames', { projectId: 'default', entries })
	// Cutting the last three characters, ":-1", leaves the shot id EP01-S12-002.
	const order = { type: 'video_gen', providerId: 'films', model: 'MiniMax-Hailuo-02', shotId: late.slice(0, -3) }
	await call(page, 'jobs.enqueue', { ...order, prompt: 'A street' })
	const before = await filmsOf(page)

	const [a, b, c, d, e, f, g, cut, i, j, ...others] = scenes as [string, ...string[]]
	const added = '内景：塔顶 - 夜\n灯亮了。'
	// The scene at place 9 is a Chinese one, so it has a line with 第5个人. One changed word is
	// enough to have it read again.
	const changed = j!.replace('第5个人', '第五个人')
	// Adds a scene after the second, swaps c and d, drops the eighth and changes the tenth. Only
	// the added and the changed scene need the model, so the requests go from 13 to 15. Eleven
	// scenes with two shots and the new one with a single shot make 23.
	await write(page, screenplay([a, b!, added, d!, c!, e!, f!, g!, i!, changed, ...others]))
	await press(page, '更新 2 场，移除 1 场')
	await sees(page, '12 场 / 23 镜')
	expect(reader.requests).toHaveLength(15)

	await press(page, '④ 镜头', 'tab')
	await vi.waitFor(async () => expect(await readFrames(page)).toHaveProperty([late]), { timeout: 60_000 })
	const film = (await readFrames(page))[late]!
	// These are the old places in their new order: 3 comes before 2, and 7 is gone. The changed
	// scene, 9, keeps its films too. The only 'none' so far was the late film, which has arrived
	// by now. The new scene then goes in at place 2 with its one empty shot.
	const stay = [0, 1, 3, 2, 4, 5, 6, 8, 9, 10, 11].map((at) => before[at]!.replace('none', film))
	const now = await filmsOf(page)
	expect(now).toEqual(stay.toSpliced(2, 0, 'none'))
	await press(page, '全部场景')
	await press(page, '批量生成')
	await sees(page, '确认生成')
	// Only the shot of the added scene has no film, so the batch offers exactly one.
	expect(await page.$eval('[role="dialog"] b', (count) => count.textContent)).toBe('1')
	await press(page, '取消')

	// Brings back the scene that the draft before had cut. Its films must return with it, and the
	// model isn't asked again: the count is still 15 at the end.
	await write(page, screenplay([a, cut!]))
	await press(page, '更新 1 场，移除 11 场')
	await sees(page, '2 场 / 4 镜')
	expect(await filmsOf(page)).toEqual([before[0], before[7]])
	await press(page, '撤销')
	await sees(page, '12 场 / 23 镜')
	expect(await filmsOf(page)).toEqual(now)
	expect(reader.requests).toHaveLength(15)
})

test('a parse that was killed in the middle goes on where it was', { timeout: 60_000 }, async () => {
	const userData = userWith(screenplay(scenes))
	const { app, page } = await openCanvas(userData)
	const reader = await startReader(page, 300)
	await press(page, '智能解析')
	await vi.waitFor(() => expect(reader.requests.length).toBeGreaterThan(6), { timeout: 10_000 })
	// SIGKILL leaves the app no time to save on its way out, so only what was stored during the
	// parse can help the next start.
	app.process.kill('SIGKILL')
	await app.exit

	const asked = reader.requests.length
	const later = (await openCanvas(userData)).page
	await press(later, '智能解析')
	await sees(later, '12 场 / 24 镜')
	// Six readings were kept, so six scenes are left to ask for. More than six requests had gone
	// out before the kill, so at least one of them is made again.
	expect(reader.requests.length - asked).toBe(12 - 6)
})

test('of two seasons that an earlier release has joined, a corrected word has one scene read', async () => {
	const texts = Array.from({ length: 6 }, (_, index) => `INT. ROOM ${index} - DAY\nMara waits ${index}.\nJon sings.`)
	const parsed = texts.map((text, index) => {
		const [heading = '', ...narration] = text.split('\n')
		const shot = {
			desc: narration[0],
			durationSec: 4,
			shotType: 'ws',
			movement: 'pan',
			lens: null,
			narration,
			number: 1,
		}
		const shots = [{ ...shot, characters: [], dialogue: [], props: [] }]
		return { index, heading, summary: '', location: '', characters: [], timeOfDay: 'DAY', beats: [], text, shots }
	})
	// Builds a stored script of the first scenes: 'both' covers all six, and 'first' only the
	// three of the first season.
	const record = (id: string, count: number) => {
		const rawText = texts.slice(0, count).join('\n\n')
		return { id, createdAt: 1, updatedAt: 1, rawText, result: { title: 'Screenplay', scenes: parsed.slice(0, count) } }
	}
	const season = texts.slice(3).join('\n\n')
	// The node holds just the last three scenes, while the stored script 'both' has them behind
	// three others.
	const userData = userWith(season)
	writeFileSync(join(userData, 'scripts.json'), JSON.stringify([record('both', 6), record('first', 3)]))
	const { page } = await openCanvas(userData)
	const reader = await startReader(page)

	await sees(page, '已是最新')
	await write(page, season.replace('waits 4', 'sleeps 4'))
	await press(page, '更新 1 场')
	await sees(page, '剧本已更新')
	expect(reader.requests).toHaveLength(1)
	const { id, result } = await latestScript(page)
	// Leaves out the corrected scene, which is at place 4 of both seasons. toEqual ignores
	// undefined properties, so a part that the app may have added to a scene doesn't count.
	const others = (list: object[]) => list.toSpliced(4, 1).map((scene) => ({ ...scene, part: undefined }))
	// The id shows that the joined script was updated in place, with the first season still in it.
	expect([id, others(result.scenes)]).toEqual(['both', others(parsed)])

	// This text shares no scene with the season, so it is appended: six scenes and one more make
	// seven.
	await write(page, 'EXT. SEA - NIGHT\nWaves.')
	await press(page, '追加 1 场')
	await sees(page, '7 场 / 7 镜')
})
