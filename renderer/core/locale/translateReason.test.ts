/*
 * Checks that failure messages are recognised as the app's own reasons and retold in the user's
 * language. Most tests start from a plain sentence, whose reason and gaps have to be found again
 * from its wording. The last one sends a failure through `ipcClient` first, so that the reason
 * attached to the error is used instead. Messages that match no reason must come back unchanged.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { fillGaps, findReason, REASONS, reason, withDetail } from '#shared'
import { ipcClient } from '../ipcClient'
import { translateReason } from './translateReason'

// Removes the stubbed `pageBridge`, which would otherwise make IPC calls of later tests fail.
afterEach(() => vi.unstubAllGlobals())

test('each reason is known again, and told in Chinese with all it needs', () => {
	// Runs over the whole table, so a new reason is tested as soon as it is added to `REASONS`.
	for (const [name, sentence] of Object.entries(REASONS)) {
		const names = Array.from(sentence.matchAll(/\{(\w+)\}/g), ([, gap]) => gap)
		// The sample values have to be ones that the gaps accept. An unknown API name isn't
		// recognised, as the row "Nobody we know" below shows, and "20 min" is recognised where "a
		// while" isn't. `Veo` and the digits `404` fit.
		const gaps = Object.fromEntries(names.map((gap) => [gap, gap === 'api' ? 'Veo' : '404']))
		const message = fillGaps(sentence, gaps)
		// The round trip fails if two sentences are so alike that the wrong name is found, or if a
		// gap takes in too much or too little of the text.
		expect(findReason(message)).toMatchObject({ name, gaps })
		// At least one Han character proves that a Chinese text exists. The ban on braces catches
		// a translation whose placeholder has a name that the English sentence doesn't supply.
		expect(translateReason(message, 'zh-CN')).toMatch(/^[^{}]*\p{Script=Han}[^{}]*$/u)
	}
})

// Rows whose two texts are equal are near misses: they resemble a reason but must stay untouched.
// The others also cover what happens inside gaps: ids become names, `minimax / fal` is translated
// item by item, `douyin:mei` keeps the account after the platform, and a detail may contain line
// breaks or colons.
test.each([
	['Timed out after 20 min', '等待 20 分钟仍未完成，已超时'],
	['Timed out after a while', 'Timed out after a while'],
	[
		'zhipu no longer has the model "cogvideox-3". "my-own" takes its place.',
		'智谱 已不再提供模型「CogVideoX-3」，可改用「my-own」',
	],
	[
		'dashscope no longer has the model "happyhorse-1.1-i2v". "wan3.0-video" takes its place.',
		'阿里云百炼 已不再提供模型「HappyHorse 1.1 · 图片」，可改用「Wan 3.0」',
	],
	['Vendor reported failure: The prompt was\nrefused', '服务商报告生成失败：The prompt was\nrefused'],
	['The vendor says: Cancelled by user', 'The vendor says: Cancelled by user'],
	['Upstream HTTP 502', 'Upstream HTTP 502'],
	['Agnes-AI image generation HTTP 502: <html>', 'Agnes-AI 返回错误（HTTP 502）：<html>'],
	['Google Gemini submit failed (HTTP 400): Bad key', 'Google Gemini 没有接受任务（HTTP 400）：Bad key'],
	['Nobody we know submit failed (HTTP 400): Bad key', 'Nobody we know submit failed (HTTP 400): Bad key'],
	['Veo submit failed (HTTP 400): Bad key', 'Veo 没有接受任务（HTTP 400）：Bad key'],
	['Model fetch failed: HTTP 500 Server Error — Busy', '获取模型列表失败：服务返回 HTTP 500 Server Error：Busy'],
	[
		'"Film" chained generation cancelled: Chain "Film" waiting upstream task 4c-5 failed: On fire: all of it',
		'“Film”的后续生成已取消：“Film”等待的上游任务失败：On fire: all of it',
	],
	[
		'Vendor "doubao" does not support music generation. Please switch to a different model at the bottom of the node, or assign another vendor for this task in Settings → Routing. Currently supported vendors: minimax / fal.',
		'服务商「豆包（火山引擎）」不支持此类生成。请在节点底部换一个模型，或在 设置 → 路由 中为此任务指定其他服务商。可用的服务商：MiniMax / fal。',
	],
	['Qwen does not seem to make anything. It said: Hello', '千问似乎没有开始生成，它的回答是：Hello'],
	['timeout: douyin:mei (50ms)', '等待 抖音:mei 超时'],
	// Earlier versions have stored these two sentences.
	[
		'Not generated: "Film" was to be made from a node that was deleted',
		'没有生成：“Film”所等待的节点已被删除或断开连接',
	],
	[
		'The film or the pictures have changed since "Publish" was pressed, so nothing was posted',
		'点击「发布」后视频或图片有改动，因此没有发布',
	],
	['gemini not found. Install: npm i gemini', '没有找到 gemini。安装命令：npm i gemini'],
	['Cannot connect: connect ECONNREFUSED 127.0.0.1:11434', '无法连接：127.0.0.1:11434 拒绝连接'],
])('%j reads %j in Chinese', (message, shown) => {
	expect(translateReason(message, 'zh-CN')).toBe(shown)
})

test('English shows what is stored, but for ids and what tells people nothing', () => {
	expect(translateReason('Timed out after 20 min', 'en-US')).toBe('Timed out after 20 min')
	expect(translateReason('Provider "doubao" not found', 'en-US')).toBe('Provider "Doubao (Volcengine)" not found')
	// Only the opening words are compared, so the rest of the sentence can be reworded freely.
	expect(translateReason('Unknown vendorTaskId 1f-2', 'en-US')).toMatch(/^The app closed/)
	expect(translateReason('ENOSPC: no space left on device, write', 'en-US')).toBe('The disk is full')
	const gone = "ENOENT: no such file or directory, open '/films/cat.mp4'"
	expect(translateReason(gone, 'en-US')).toBe('File not found: /films/cat.mp4')
	expect(translateReason('terminated', 'en-US')).toBe('The connection was lost')
	// The part after the colon is a reason of its own, so it is translated again inside the outer
	// sentence.
	expect(translateReason('fetch failed: read ECONNRESET', 'en-US')).toBe('No answer came: The connection was lost')
	const offline = 'fetch failed: connect ENETUNREACH 203.0.113.7:443 - Local (0.0.0.0:0)'
	expect(translateReason(offline, 'en-US')).toBe('No answer came: This computer seems to be offline')
	const brokenOff = 'The answer broke off: other side closed'
	expect(translateReason(brokenOff, 'en-US')).toBe('The answer broke off: The other side closed the connection')
	// The inner failure must be retold too, or the user would read a bare task id.
	const chained = 'Chain "Film" waiting upstream task 4c-5 failed: Unknown vendorTaskId 1f-2'
	expect(translateReason(chained, 'en-US')).toMatch(/^What "Film" waited for has failed: The app closed/)
})

test('a failure of the main process is known by its name, whatever its sentence', async () => {
	// `Brandnew` belongs to no known vendor, so this reason can be told only by its name. The
	// API's name is cut to `Brandnew` and, having no translation, is shown as it is; `Busy`
	// follows as the detail.
	const cause = withDetail(reason('noReply', { api: 'Brandnew text' }), 'Busy')
	const reasonOfAll = reason('agentNotStarted', { name: 'Scribe', cause })
	// The message mentions neither the cause nor `Busy`. Both can reach the translated text only
	// through the `reason` property.
	const failure = Object.assign(new Error('Scribe would not start'), { reason: reasonOfAll })
	vi.stubGlobal('pageBridge', { channels: { invoke: () => Promise.reject(failure) } })
	// This call has to fail before the translation below, because the reason is remembered while
	// the error passes through `ipcClient`. The caller still gets the same error object.
	await expect(ipcClient.counter.get.invoke()).rejects.toBe(failure)
	expect(translateReason('Scribe would not start', 'zh-CN')).toBe(
		'Scribe 启动失败：Brandnew 没有返回内容，请重试：Busy',
	)
})
