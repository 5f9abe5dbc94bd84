/*
 * Plays a site to `followSite` as a list of addresses and texts, one for each look, and checks how
 * the watch ends. The fake `sleep` moves on to the next entry instead of waiting, so even a watch
 * that runs out of patience ends quickly.
 */
import { expect, test } from 'vitest'
import { followSite } from './followSite'

const FORM = 'https://site.example/upload?step=2'
const LIST = 'https://site.example/posts'
/**
 * Already contains 失败, so that word on a later page is not a new warning.
 */
const form = { url: FORM, text: '作品标题上传失败发布' }

type Shown = readonly [url: string, text: string]
const ask: Shown = [FORM, '请先完成身份 验证']
/**
 * The same as the form's text but for a space, which is removed before the comparison.
 */
const back: Shown = [FORM, '作品标题上传失败 发布']
const list: Shown = [LIST, '我的作品']
const times = (count: number, shown: Shown) => Array.from({ length: count }, () => shown)

/** Each case lists what the page shows, second by second. The last state stays. */
test.each<[string, Shown[], string]>([
	['another page', [list], 'quiet'],
	['its list with the post, and one that has failed before', [[LIST, 'Rain on glass 审核失败']], 'posted'],
	['that all went well, where the form was', [[FORM, '发布成功，验证码已停用']], 'posted'],
	['a question that nobody answers', [ask], 'asked'],
	['what follows once the question is answered', [[FORM, '请完成验证，验证成功后继续发布']], 'asked'],
	['a refusal on another page', [[LIST, '服务异常，请稍后重试']], 'asked'],
	['a question that is answered', [...times(60, ask), list], 'quiet'],
	['a question that leads back to the form', [...times(9, ask), back], 'asked'],
	['a question that comes late', [...times(3, list), ask], 'asked'],
	['another page again after a question, then the next one', [ask, ...times(3, list), ask], 'asked'],
	['a question whose window is closed', [...times(9, ask), ['', '']], 'closed'],
	['a question after a slow start', [...times(30, [LIST, '加载中']), ask], 'asked'],
	['a page that never finishes loading', [[LIST, '正在加载…']], 'loading'],
	['a warning that stood in the form too', [[LIST, '上传失败']], 'quiet'],
])('a site shows %s', async (_, pages, outcome) => {
	let second = 0
	let questions = 0
	const shown = () => pages[Math.min(second, pages.length - 1)]!
	const following = followSite({
		window: {
			page: {
				// A getter, because the address must follow `second`; a plain property would stay
				// at the first page.
				get url() {
					return shown()[0]
				},
				run: async <Result>() => shown()[1] as Result,
			},
			// An empty address stands for a closed window.
			isClosed: () => shown()[0] === '',
			close: async () => {},
		},
		form,
		title: 'Rain on glass',
		signal: new AbortController().signal,
		onAsked: async () => void questions++,
		// With 60 looks at the question and then the list, the calm ones are the 61st to the 65th,
		// and the fifth of them ends the watch as `quiet`.
		sleep: async () => void second++,
	})
	expect(await following).toBe(outcome)
	// 请 occurs just in the texts that ask for something. However long the question stays, the user
	// is told once.
	expect(questions).toBe(pages.some(([, text]) => /请/.test(text)) ? 1 : 0)
})

test('a post without a title is no proof that the site has it', async () => {
	// Every text includes the empty string, so an empty title would make any page look like proof
	// of the post. Here 重试 has to count as a question.
	const page = { url: FORM, run: async <Result>() => '请重试' as Result }
	const window = { page, isClosed: () => false, close: async () => {} }
	const { signal } = new AbortController()
	const following = { window, form, title: '', signal, onAsked: async () => {}, sleep: async () => {} }
	expect(await followSite(following)).toBe('asked')
})
