import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { PassThrough } from 'node:stream'
import sharp from 'sharp'
import { onTestFinished } from 'vitest'
import { SOUND } from './sound'
import { startVendor, type VendorAnswer, type VendorRequest } from './startVendor'

interface Message {
	text: string
	files?: string[]
	pictures?: string[]
	films?: string[]
	sounds?: string[]
}

export interface SiteOrder {
	account: string
	tool: 'image' | 'video' | 'music'
	text: string
	model?: string
	/** The options that were chosen, such as the aspect ratio and the length. */
	format?: string
	files: { name: string; size: number }[]
	conversation?: string
}

const fileOf = (name: string) => readFileSync(join(import.meta.dirname, 'sites', name))
const script = fileOf('site.js')

const picture = await sharp({ create: { width: 640, height: 640, channels: 3, background: '#4477aa' } })
	.png()
	.toBuffer()
const film = Buffer.concat([Buffer.from([0, 0, 0, 24]), Buffer.from('ftypisom'), Buffer.alloc(64)])

/** Starts a stand-in for a web site that makes media for its users. Any name can sign in. */
export async function startWebSite(name: 'doubao' | 'qwen' | 'yuanbao') {
	const page = fileOf(`${name}.html`)
	const orders: SiteOrder[] = []
	const conversations = new Map<string, { title: string; messages: Message[] }>()
	/** The results of earlier orders that the site shows, the newest first. */
	const results = ['b', 'a'].map((letter) => ({ text: letter, urls: [`/media/earlier-${letter}`] }))
	let making = 0
	const site = {
		orders,
		/** How many orders came while another one was running. Their results could be mixed up. */
		disturbed: 0,
		/** How long an order takes. */
		takesMs: 2_000,
		/** Accounts whose free pictures are used up for today. */
		exhausted: new Set<string>(),
		/** Accounts that the site has signed out. */
		forgotten: new Set<string | undefined>(),
		/** The selector of an element that is missing in the page. */
		lacks: undefined as string | undefined,
		/** How many of the next songs are taken for a question, and answered with a text. */
		chats: 0,
		/** How many of the next downloads stop after their beginning. */
		silent: 0,
	}

	const accountOf = ({ headers }: VendorRequest) => {
		const account = /session=([^;]*)/.exec(headers.cookie ?? '')?.[1]
		return site.forgotten.has(account) ? undefined : account
	}

	const take = (account: string, order: SiteOrder): VendorAnswer => {
		const open = conversations.get(order.conversation ?? '')
		if (open) {
			open.messages.push({ text: order.text })
			if (order.text === '确认') answerLater(account, order, order.conversation!)
			return { body: { id: order.conversation } }
		}
		orders.push({ ...order, account })
		const id = String(7_000 + orders.length)
		const messages: Message[] = [{ text: order.text, files: order.files.map((_, index) => `/media/own-${index}.png`) }]
		conversations.set(id, { title: order.text.slice(0, 10), messages })
		// The real site asks before it makes a film, because films cost more.
		if (name === 'doubao' && order.tool === 'video')
			messages.push({ text: '参数如上，确认后开始生成，预计等待 3 分钟' })
		else answerLater(account, order, id)
		return { body: { id } }
	}

	const answerLater = (account: string, order: SiteOrder, id: string) => {
		if (making++ > 0) site.disturbed++
		setTimeout(() => {
			making--
			const count = Number(/· (\d)$/.exec(order.format ?? '')?.[1] ?? 1)
			const urls = Array.from({ length: count }, (_, index) => `/media/${order.tool}-${id}-${index}`)
			results.unshift({ text: order.text, urls })
			conversations.get(id)!.messages.push(answerOf(account, order, urls))
		}, site.takesMs)
	}

	const answerOf = (account: string, { tool }: SiteOrder, urls: string[]): Message => {
		if (tool === 'image' && site.exhausted.has(account)) return { text: '今天的免费次数已用完，明天再来吧' }
		if (tool === 'music' && site.chats > 0 && site.chats--)
			return { text: '你可以试试这些 AI 音乐生成工具，或者直接复制全部歌词' }
		if (tool === 'video') return { text: '视频生成好了', films: urls }
		if (tool === 'music') return { text: '音乐生成好了', sounds: urls }
		return { text: '图已经生成好了', pictures: urls }
	}

	const vendor = await startVendor((request) => {
		const { path, headers, body } = request
		const account = accountOf(request)
		if (headers.accept?.startsWith('text/html'))
			return { headers: { 'content-type': 'text/html; charset=utf-8' }, body: page }
		if (path === '/site.js') return { headers: { 'content-type': 'text/javascript' }, body: script }
		// The site also gives cookies to visitors who aren't signed in.
		const visited = { 'set-cookie': 'visitor=yes; Path=/' }
		if (path === '/state') return { headers: visited, body: { isSignedIn: Boolean(account), lacks: site.lacks } }
		// The cookie has no end date. The app's browser has to keep it anyway.
		if (path === '/login') return { headers: { 'set-cookie': `session=${body.name}; Path=/; HttpOnly` }, body: {} }
		if (!account) return { status: 401, body: {} }
		if (path === '/orders') return take(account, body)
		if (path.startsWith('/conversations/')) {
			const { messages = [] } = conversations.get(path.split('/')[2]!) ?? {}
			return { body: { messages, titles: [...conversations].map(([id, { title }]) => [id, title]).reverse() } }
		}
		if (path.startsWith('/studio/')) {
			const older = Number(/older=(\d+)/.exec(path)?.[1])
			const more = Array.from({ length: older }, (_, index) => ({ text: 'old', urls: [`/media/older-${index}`] }))
			return { body: { results: [...results, ...more], isBusy: making > 0 } }
		}
		if (path.includes('/video-')) return { headers: { 'content-type': 'video/mp4' }, body: film }
		if (path.includes('/music-')) return { headers: { 'content-type': 'audio/mpeg' }, body: SOUND }
		if (!path.startsWith('/media/')) return undefined
		const isForPage = headers['sec-fetch-dest'] === 'image'
		const isSilent = !isForPage && site.silent > 0 && site.silent-- > 0
		const silence = new PassThrough()
		silence.write(picture.subarray(0, 100))
		return { headers: { 'content-type': 'image/png' }, body: isSilent ? silence : picture }
	})
	onTestFinished(vendor.close)
	return Object.assign(site, { url: vendor.url })
}
