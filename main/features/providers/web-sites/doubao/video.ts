/*
 * Describes to `conversationBackend` how a film is ordered. `check` refuses ratios and lengths
 * that the site lacks, `prepare` opens the tool and sets picture, model, ratio and length, and
 * `answerQuestions` talks with the site once the order is sent. All of them share `PHRASES`, whose
 * counts show what the site has newly said, as older phrases stay on the page.
 */
import type { AdapterFactory, AsyncMediaAdapter, VideoRequest } from '#ai'
import { Failure, reason } from '#shared'
import { nextLength } from '../nextLength'
import { fail, lastWords, writePrompt } from '../sendOrder'
import { attachReferences } from './attachReferences'
import { conversationBackend, type Said } from './conversation'
import {
	countPhrases,
	type DoubaoPage,
	openToolChip,
	pickMenuOption,
	pickSegmentedOption,
	pressSend,
} from './doubaoPage'

const MODELS = new Map([
	['seedance-2.5', 'Seedance 2.5'],
	['seedance-2.0', 'Seedance 2.0'],
	['seedance-2.0-fast', 'Seedance 2.0 Fast'],
	['seedance-2.0-mini', 'Seedance 2.0 Mini'],
])
const RATIOS = ['3:4', '4:3', '9:16', '16:9', '1:1', '21:9']
const SECONDS = [4, 10, 15]
/**
 * One control holds both ratio and length. A text such as `16:9 10s` is read as the two values
 * `16:9` and `10s`, so either can be checked on its own.
 */
const FORMAT_CONTROL = ['比例', '自动', ...RATIOS]

const PHRASES = {
	asked: ['确认后', '确认再', '确认即可'],
	started: ['预计等待', '视频生成好后'],
	advice: ['需要我帮你调整', '生成小建议'],
	refused: ['视频生成免费次数用完', '免费次数已用完'],
	done: ['视频生成好了'],
}

/** Films by the site's video tool, from one picture at most. */
export const createDoubaoVideoBackend: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, modelId) =>
	conversationBackend<VideoRequest>(
		context,
		{
			kind: 'video',
			phrases: PHRASES,
			check: ({ ratio, durationSec }) => {
				if (ratio && !RATIOS.includes(ratio))
					throw new Failure(reason('doubaoFilmRatio', { ratio, ratios: RATIOS.join(' / ') }))
				if (durationSec && !nextLength(durationSec, SECONDS))
					throw new Failure(reason('doubaoFilmLength', { seconds: durationSec, lengths: SECONDS.join(' / ') }))
			},
			// The first picture that is given wins, and the rest are dropped. With two reference
			// pictures and a last frame, only the first reference picture is sent.
			picturesOf: ({ firstFrameImage, referenceImages = [], lastFrameImage }) =>
				[firstFrameImage, ...referenceImages, lastFrameImage].filter((picture) => picture !== undefined).slice(0, 1),
			textOf: ({ prompt }) => `生成视频：${prompt}`,
			prepare: async (page, { ratio, durationSec }, references) => {
				if (!(await openToolChip(page, '视频生成', '模型')))
					await fail(page, 'Doubao video tool was not available in the composer')
				await attachReferences(page, references)
				const model = MODELS.get(modelId)
				if (model && !(await pickMenuOption(page, '模型', model)))
					throw new Error('Doubao model picker was not available in the composer')
				if (ratio && !(await pickSegmentedOption(page, FORMAT_CONTROL, ratio)))
					throw new Error('Doubao ratio control was not available in the composer')
				// `check` has already refused lengths for which `nextLength` finds nothing, so
				// this is empty only if no length was asked for.
				const seconds = durationSec && nextLength(durationSec, SECONDS)
				if (seconds && !(await pickSegmentedOption(page, FORMAT_CONTROL, `${seconds}s`)))
					throw new Error('Doubao duration control was not available in the composer')
			},
			answer: answerQuestions,
			reveal: async ({ click }) => {
				for (const player of document.querySelectorAll('[class*="video-player"]')) click(player)
			},
			readMedia: ({ mediaOf }) => mediaOf('video, source, [class*="video-player"]'),
		},
		reason('doubaoNoFilms'),
	)

const TURNS = 4
const ANSWER_TIMEOUT_MS = 120_000

/**
 * Answers the site, which may ask for a confirmation or offer to change the prompt before it starts. Returns the site's
 * last text if the site doesn't react in a known way.
 */
async function answerQuestions(page: DoubaoPage, said: Said): Promise<string | undefined> {
	// What the page contained at the last look. A group has news only if its count is above this.
	let heard = said
	for (let turn = 0; turn < TURNS; turn++) {
		const isAnswered = await page.until(
			ANSWER_TIMEOUT_MS,
			({ countPhrases }, phrases, heard) =>
				Object.entries(countPhrases(phrases)).some(([group, count]) => group !== 'done' && count > heard[group]!),
			PHRASES,
			heard,
		)
		// Two minutes without a known phrase. The text becomes the task's doubt, but `poll` still
		// looks for the film before it reports that.
		if (!isAnswered) return await lastWords(page)
		const now = await countPhrases(page, PHRASES)
		const says = (group: keyof typeof PHRASES) => now[group] > heard[group]!
		// No doubt is returned, because the backend checks the quota right after this and throws
		// there. This has to come before the replies, so that nothing more is written after a
		// refusal.
		if (says('refused')) return undefined
		if (says('asked')) return await reply(page, '确认')
		// Turns count from 0, so advice is declined twice at most. The third time it is left
		// unanswered, and polling shows whether a film comes.
		if (says('started') || turn >= 2) return undefined
		await reply(page, '不用调整，直接生成')
		// Without this, the advice that was just declined would count as new in the next turn and
		// be answered again.
		heard = now
	}
	return undefined
}

/** Sends another message in the conversation. */
async function reply(page: DoubaoPage, words: string): Promise<undefined> {
	await writePrompt(page, 'Doubao', words)
	await pressSend(page)
}
