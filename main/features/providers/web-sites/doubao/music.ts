/*
 * Describes to `conversationBackend` how a song is ordered: how the composer is set up, which
 * phrases count and where the players are. The backend does the sending, polling and downloading.
 */
import type { AdapterFactory, AsyncMediaAdapter, MusicRequest } from '#ai'
import { reason } from '#shared'
import { fail, lastWords } from '../sendOrder'
import { type ConversationKind, conversationBackend } from './conversation'
import { countPhrases, openToolChip } from './doubaoPage'

const MUSIC: ConversationKind<MusicRequest> = {
	kind: 'music',
	phrases: {
		refused: ['音乐生成免费次数用完', '免费次数已用完', '免费次数用完'],
		done: ['音乐生成好了', '音乐已生成', '生成完成', '已生成'],
		chat: ['AI 音乐生成工具', '直接复制全部歌词'],
	},
	check: () => {},
	picturesOf: () => [],
	textOf: ({ prompt }) => `生成音乐：${prompt}`,
	prepare: async (page) => {
		if (!(await openToolChip(page, '音乐生成', '模板'))) await fail(page, 'Doubao music tool chip was not available')
	},
	answer: async (page, said) => {
		await page.pause(2_000)
		const { chat } = await countPhrases(page, MUSIC.phrases)
		// More of these phrases than before the order mean that the site has answered with words.
		// The returned text is kept with the task, and `poll` reports it if no song is found.
		return chat! > said.chat! ? await lastWords(page) : undefined
	},
	reveal: async ({ click }) => {
		for (const player of document.querySelectorAll('[class*="player"]:has(audio, video)')) click(player)
	},
	readMedia: ({ mediaOf }) => mediaOf('audio, video, source'),
}

/** Songs by the site's music tool. It has one model. */
export const createDoubaoMusicBackend: AdapterFactory<AsyncMediaAdapter<MusicRequest>> = (context) =>
	conversationBackend(context, MUSIC, reason('doubaoNoSongs'))
