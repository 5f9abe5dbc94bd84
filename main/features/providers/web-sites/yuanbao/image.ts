/*
 * Makes one picture with Yuanbao's image tool and downloads it within the same call, so there is
 * no task id to poll. Requests that the site can't fulfil are refused first. Then `orderFromSite`
 * runs the page steps, if necessary again with another account.
 */
import type { AdapterFactory, ImageAdapter } from '#ai'
import { Failure, reason } from '#shared'
import { makePicture } from '../makePicture'
import { downloadResult } from '../media'
import { fail, untilComposer } from '../sendOrder'
import { orderFromSite } from '../siteOrder'
import { siteOf } from '../sites'
import {
	attachYuanbaoReferences,
	dropAttachments,
	openYuanbaoTool,
	pressEnter,
	selectRatio,
	withYuanbaoReferences,
	yuanbaoTools,
} from './yuanbaoPage'

/** The site's only model for pictures. */
const MODEL = 'Hy Image3.5 preview'
/**
 * Also serves `selectRatio`, which finds the control by whichever ratio it shows.
 */
const RATIOS = ['1:1', '4:3', '3:4', '16:9', '9:16']
const MAX_REFERENCES = 10

/** One picture by the site's image tool, in a new conversation. */
export const createYuanbaoImageBackend: AdapterFactory<ImageAdapter> = (context) => ({
	waitsItsTurn: true,
	generate: async ({ prompt, n = 1, ratio, refImages = [] }, options) => {
		if (n > 1) throw new Failure(reason('yuanbaoOneImage', { count: n }))
		if (refImages.length > MAX_REFERENCES) throw new Failure(reason('yuanbaoReferences', { count: refImages.length }))
		if (ratio && !RATIOS.includes(ratio))
			throw new Failure(reason('yuanbaoRatio', { ratio, ratios: RATIOS.join(' / ') }))
		const { home, mediaHosts } = siteOf('yuanbao-web', context.baseURL)
		const result = await withYuanbaoReferences(refImages, (references) =>
			orderFromSite({
				context,
				options,
				site: 'Yuanbao',
				media: 'image',
				url: `${home}/`,
				tools: yuanbaoTools,
				parked: reason('siteNoAccount', { site: 'Yuanbao' }),
				work: async (page, sending) => {
					await untilComposer(page, 'Yuanbao')
					// Must come before the new references are attached, since it removes every
					// attachment, and attaching counts those present.
					await dropAttachments(page)
					if (!(await openYuanbaoTool(page, 'AI 生图', MODEL)))
						await fail(page, "Yuanbao's AI 生图 tool was not available in the composer")
					// Without a ratio the control isn't touched, and its absence is no error.
					if (ratio && !(await selectRatio(page, RATIOS, ratio)))
						await fail(page, 'Yuanbao image ratio control was not available in the panel')
					await attachYuanbaoReferences(page, references)
					return await makePicture(page, {
						site: 'Yuanbao',
						text: `生成图片：${prompt}`,
						references: references.length,
						usualHosts: mediaHosts.picture,
						sending,
						press: () => pressEnter(page),
					})
				},
			}),
		)
		// Runs after the page task has ended, so the download doesn't keep the page occupied.
		return await downloadResult(result, options)
	},
})
