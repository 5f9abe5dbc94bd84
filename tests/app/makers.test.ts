/*
 * Checks that paid jobs survive a hard kill of the app and are not ordered a second time. One
 * local vendor server answers for six APIs; one provider is entered by hand in the settings
 * window, the others through calls. The jobs are started, the first app is killed, and a second
 * app on the same user data has to finish them. The vendor's request log spans both runs, so it
 * shows whether the second app has sent an order again.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { call, press } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { agnesFilms } from './vendors/agnes'
import { dashscope } from './vendors/dashscope'
import { falQueue } from './vendors/falQueue'
import { minimaxAudio } from './vendors/minimaxAudio'
import { PICTURE } from './vendors/pictures'
import { startVendor } from './vendors/startVendor'
import { viduFilms } from './vendors/vidu'
import { zhipu } from './vendors/zhipu'

/** The path of each vendor's API, and its model for films. */
const FILM_MAKERS = {
	dashscope: ['/api/v1', 'happyhorse-1.1-t2v'],
	vidu: ['', 'viduq3-pro'],
	zhipu: ['/api/paas/v4', 'cogvideox-3'],
	agnes: ['/v1', 'agnes-video-2.5'],
} as const

test('sounds, 3-D models and films of every vendor are made once, also when the app is killed meanwhile', async () => {
	const apiKey = 'key-1'
	const apis = [minimaxAudio, falQueue, dashscope, viduFilms, zhipu, agnesFilms]
	const vendor = await startVendor(...apis.map((api) => api({ apiKey })))
	onTestFinished(vendor.close)
	// Counts POST requests alone, because requests with other methods, such as questions about a
	// running task, would spoil the total below.
	const orders = () => vendor.requests.filter(({ method }) => method === 'POST').map(({ path }) => path)

	const userData = newUserData()
	settleUser(userData)
	const first = await startApp({ userData, env: SETTLED_ENV })
	const page = await first.page()

	await press(page, '设置')
	const settings = await first.page('settings')
	await press(settings, 'AI 服务商', 'tab')
	await press(settings, '自定义服务商')
	const field = (name: string) => settings.locator(`[role=dialog] ::-p-aria([name="${name}"][role="textbox"])`)
	await field('ID（内部使用，不可重复）').fill('dashscope-films')
	await field('显示名称').fill('Films')
	await press(settings, '类型', 'combobox')
	await press(settings, '阿里云百炼', 'option')
	// The type that was just chosen must have filled in its own https address. Waiting for that
	// first also keeps the prefilled value from overwriting the local address typed next.
	expect(
		await field('API 地址')
			.map((input) => (input as HTMLInputElement).value)
			.wait(),
	).toMatch(/^https:.*\/api\/v1$/)
	await field('API 地址').fill(`${vendor.url}/api/v1`)
	await field('API Key').fill(apiKey)
	await press(settings, '添加')
	await vi.waitFor(async () => {
		const route = await call(page, 'routes.resolve', 'image-to-video')
		expect(route).toEqual({ providerId: 'dashscope-films', modelId: 'happyhorse-1.1-i2v' })
	}, 15_000)

	const addProvider = (type: string, path = '') =>
		call(page, 'providers.upsert', { id: `${type}-films`, type, apiKey, apiHost: vendor.url + path })
	await Promise.all([addProvider('minimax'), addProvider('fal')])
	// The provider for dashscope is skipped, as the settings dialog has already made it under the
	// same pattern of id, "dashscope-films".
	for (const [type, [path]] of Object.entries(FILM_MAKERS)) if (type !== 'dashscope') await addProvider(type, path)

	const order = async (procedure: string, request: object) =>
		(await call<{ jobId: string }>(page, procedure, { prompt: 'Rain', ...request })).jobId
	const picture = `data:image/png;base64,${Buffer.from(PICTURE.png).toString('base64')}`
	// The 3-D job comes first, so paid[0] is the one whose result must be a .glb file. The four
	// films follow, which makes five jobs.
	const paid = await Promise.all([
		order('gen.threed.run', { refImageUrl: picture }),
		...Object.entries(FILM_MAKERS).map(([type, [, model]]) =>
			order('jobs.enqueue', { type: 'video_gen', providerId: `${type}-films`, model, size: '720x1280', ratio: '9:16' }),
		),
	])
	const get = (id: string, from = page) => call<JobRecord>(from, 'jobs.get', id)
	const song = await order('jobs.enqueue', { type: 'music_gen' })
	await vi.waitFor(async () => expect(await get(song)).toMatchObject({ status: 'completed' }), 10_000)
	// The kill has to wait until each job has its vendorTaskId. Without one, the next start would
	// have nothing by which to ask for the task already paid for.
	await vi.waitFor(async () => {
		for (const id of paid) expect(await get(id)).toMatchObject({ status: 'active', vendorTaskId: expect.any(String) })
	}, 15_000)
	// Holds the answer back for a minute, so the speech order reaches the vendor but the app dies
	// before it hears the result.
	vendor.answerNext({ afterMs: 60_000 })
	const speech = await order('jobs.enqueue', { type: 'audio_gen', voice: 'presenter_male', speed: 1.25 })
	await vi.waitFor(() => expect(orders()).toContain('/v1/t2a_v2'), 15_000)
	first.process.kill('SIGKILL')
	await first.exit

	const later = await (await startApp({ userData, env: SETTLED_ENV })).page()
	await vi.waitFor(async () => {
		for (const id of paid) expect(await get(id, later)).toMatchObject({ status: 'completed' })
	}, 20_000)
	expect((await get(paid[0]!, later)).result).toMatchObject({ path: expect.stringMatching(/\.glb$/) })
	// Five paid jobs, the song and the speech make 7 orders. An eighth would mean that the restart
	// had ordered something again.
	expect(orders()).toHaveLength(paid.length + 2)

	// Nobody can tell whether this order was carried out, so it fails and waits for an explicit
	// retry.
	expect(await get(speech, later)).toMatchObject({ status: 'failed' })
	await call(later, 'jobs.retry', speech)
	await vi.waitFor(async () => {
		expect(await get(speech, later)).toMatchObject({
			status: 'completed',
			result: { path: expect.stringMatching(/\.mp3$/) },
		})
	}, 10_000)
	// The last request is the one from the retry, which must still carry the voice and speed of
	// the first order.
	expect(vendor.requests.at(-1)?.body.voice_setting).toMatchObject({ voice_id: 'presenter_male', speed: 1.25 })
})
