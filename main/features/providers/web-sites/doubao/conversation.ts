import type { AdapterCallOptions, AsyncMediaAdapter, PollResult, ProviderContext } from '#ai'
import { TemporaryError } from '#ai'
import { reason, reasonText, type SiteMedia, sentenceOf, type Why } from '#shared'
import { markAccountVerified, markQuotaExhausted } from '../../sessions/accounts'
import { runPageTask } from '../../sessions/pageTasks'
import { chooseMedia } from '../chooseMedia'
import { downloadResult } from '../media'
import { innocentCounts, type PhraseGroups } from '../phrases'
import { fail, lastWords, sendOrder, untilComposer } from '../sendOrder'
import { notFollowed, orderFromSite, SiteQuotaError } from '../siteOrder'
import { siteOf } from '../sites'
import { readTaskId, type SiteTask, toTaskId } from '../taskIds'
import { withDoubaoReferences } from './attachReferences'
import {
	conversationIdFromUrl,
	countPhrases,
	type DoubaoPage,
	type DoubaoTools,
	doubaoTools,
	pressSend,
} from './doubaoPage'

/** What differs between films and songs. For each order of either kind, the site opens a conversation. */
export interface ConversationKind<Request> {
	kind: Exclude<SiteMedia, 'image'>
	/** What the site says when the quota is used up (`refused`), and when the film or song is ready (`done`). */
	phrases: PhraseGroups & Record<'refused' | 'done', readonly string[]>
	/** Refuses what the site can't make, before an account is touched. */
	check(request: Request): void
	/** The pictures that are sent along. */
	picturesOf(request: Request): Uint8Array[]
	textOf(request: Request): string
	/** Sets the composer up for this kind. */
	prepare(page: DoubaoPage, request: Request, references: string[]): Promise<void>
	/** Answers the site's questions about a sent order. Returns the site's last text if it seems to make nothing. */
	answer(page: DoubaoPage, said: Said): Promise<string | undefined>
	/** Runs in the page. Clicks the players, so that they load their media. */
	reveal(tools: DoubaoTools): Promise<void>
	/** Runs in the page. Returns the addresses that the players play. */
	readMedia(tools: DoubaoTools): string[]
}

/** How often a page contains each group of phrases. */
export type Said = Record<string, number>

interface Known {
	said: Said
	/** The site's last text, if it didn't seem to make anything. */
	doubt?: string
}

const REVEALS = 3

export function conversationBackend<Request>(
	context: ProviderContext,
	own: ConversationKind<Request>,
	parked: Why,
): AsyncMediaAdapter<Request> {
	const { home, mediaHosts } = siteOf('doubao-web', context.baseURL)
	const chat = `${home}/chat/`
	const { kind } = own

	const inConversation = <Result>(
		{ accountId, place }: SiteTask<unknown>,
		{ signal, hold }: AdapterCallOptions,
		work: (page: DoubaoPage) => Promise<Result>,
	) => runPageTask({ accountId, url: chat + place, tools: doubaoTools, signal, hold, work })

	/** The address of the result, if the conversation shows one. */
	const findMedia = async (page: DoubaoPage): Promise<string | undefined> => {
		await page.run(own.reveal)
		await page.pause(1_200)
		const found = await page.run(own.readMedia)
		return chooseMedia(kind === 'music' ? 'doubao-music' : 'doubao', found, mediaHosts.film)
	}

	const poll = async (task: SiteTask<Partial<Known>>, page: DoubaoPage): Promise<PollResult> => {
		const { said = {}, doubt } = task.known
		await untilComposer(page, 'Doubao')
		const now: Said = await countPhrases(page, own.phrases)
		const says = (group: 'refused' | 'done') => now[group]! > (said[group] ?? 0)
		if (says('refused')) {
			await markQuotaExhausted(task.accountId, kind)
			return { status: 'failed', message: sentenceOf(parked) }
		}
		const shown = conversationIdFromUrl(page.url)
		if (shown && shown !== task.place) return { status: 'running', message: 'waiting for the conversation' }
		for (let round = 0; round < REVEALS; round++) {
			if (await findMedia(page)) return { status: 'succeeded' }
			await page.pause(800)
		}
		// After a few more polls like this, the job fails with this message. If the user tries again, the conversation is
		// checked once more before anything is ordered anew.
		if (doubt !== undefined) {
			const message = reasonText('siteMakesNothing', { site: 'Doubao', text: doubt })
			return { status: 'transient_error', message, task: 'lost' }
		}
		if (says('done'))
			return {
				status: 'transient_error',
				message: reasonText('siteShowsNothing', { site: 'Doubao', text: await lastWords(page) }),
			}
		return { status: 'running' }
	}

	return {
		waitsItsTurn: true,

		submit: async (request, options) => {
			own.check(request)
			const text = own.textOf(request)
			const task = await withDoubaoReferences(own.picturesOf(request), (references) =>
				orderFromSite<DoubaoTools, SiteTask<Known>>({
					context,
					options,
					site: 'Doubao',
					media: kind,
					url: chat,
					tools: doubaoTools,
					parked,
					work: async (page, sending) => {
						const earlier = await page.run(({ newestEntry }) => newestEntry())
						await untilComposer(page, 'Doubao')
						await own.prepare(page, request, references)
						const said = innocentCounts(own.phrases, await countPhrases(page, own.phrases), text)
						await sendOrder(page, { name: 'Doubao', text, sending, press: () => pressSend(page) })
						const doubt = await own.answer(page, said)
						const checkQuota = async () => {
							const { refused = 0 } = await countPhrases(page, own.phrases)
							if (refused > said.refused) throw new SiteQuotaError(parked)
						}
						await checkQuota()
						const place = await newConversation(page, earlier)
						// The site may report a moment later that the quota is used up. Then the next account is tried.
						for (let seconds = 0; seconds < 10; seconds++) {
							await page.pause(1_000)
							await checkQuota()
						}
						return { accountId: page.accountId, place, known: { said, doubt } }
					},
				}),
			)
			return { vendorTaskId: toTaskId(task) }
		},

		poll: async (vendorTaskId, options = {}) => {
			const task = readTaskId<Known>(vendorTaskId, context.providerId)
			try {
				return await inConversation(task, options, (page) => poll(task, page))
			} catch (error) {
				return await notFollowed({ site: 'Doubao', accountId: task.accountId }, error, options.signal)
			}
		},

		fetchResult: async (vendorTaskId, options = {}) => {
			const task = readTaskId<Known>(vendorTaskId, context.providerId)
			const found = await inConversation(task, options, async (page) => {
				const url = await findMedia(page)
				await page.run(() => {
					for (const player of document.querySelectorAll('video, audio')) (player as HTMLMediaElement).pause()
				})
				return { url, referrer: page.url, text: url ? '' : await lastWords(page) }
			})
			const { url, referrer, text } = found
			if (!url) throw new TemporaryError(reason('siteShowsNothing', { site: 'Doubao', text }))
			await markAccountVerified(task.accountId)
			return await downloadResult({ accountId: task.accountId, site: 'Doubao', kind, url, referrer }, options)
		},
	}
}

/** The id of the conversation that the site has opened for the order. */
async function newConversation(page: DoubaoPage, earlier: string | undefined): Promise<string> {
	const isOpen = await page.until(
		60_000,
		({ newestEntry }, earlier) => {
			const linked = newestEntry()
			return /\/chat\/[1-9]\d*/.test(location.pathname) || (linked !== undefined && linked !== earlier)
		},
		earlier,
	)
	const id = conversationIdFromUrl(page.url) ?? (await page.run(({ newestEntry }) => newestEntry()))
	if (!isOpen || !id) return await fail(page, 'Doubao did not open a conversation for this request')
	return id
}
