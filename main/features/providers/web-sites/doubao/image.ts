/*
 * Orders one picture through Doubao's chat page and downloads it. Requests that the site can't
 * fulfil are refused before files are written or a page is used. Within the order, `prepare` sets
 * up the composer, the refusal phrases are counted, and `makePicture` sends the text and gets the
 * picture. Only phrases beyond that first count are taken as a used-up quota.
 */
import type { AdapterFactory, ImageAdapter } from '#ai'
import { Failure, reason } from '#shared'
import { makePicture } from '../makePicture'
import { downloadResult } from '../media'
import { innocentCounts } from '../phrases'
import { fail, untilComposer } from '../sendOrder'
import { orderFromSite, SiteQuotaError } from '../siteOrder'
import { siteOf } from '../sites'
import { attachReferences, withDoubaoReferences } from './attachReferences'
import {
	countPhrases,
	type DoubaoPage,
	doubaoTools,
	openToolChip,
	pickMenuOption,
	pickSegmentedOption,
	pressSend,
} from './doubaoPage'

const MODELS = new Map([
	['seedream-5.0-flash', 'Seedream 5.0 Flash'],
	['seedream-5.0-pro', 'Seedream 5.0 Pro'],
	['seedream-4.5', 'Seedream 4.5'],
	['seedream-4.0', 'Seedream 4.0'],
])
/**
 * The control is found by how its text begins. The ratios are listed as well, so that it is still
 * found when it shows the chosen one, for example `9:16`.
 */
const RATIO_CONTROL = ['比例', '自动', '1:1', '9:16', '2:3', '3:4', '4:3', '3:2', '16:9']
const PHRASES = { refused: ['图像生成免费次数用完', '免费次数已用完', '免费次数用完'] }
const MAX_REFERENCES = 10

/** One picture by the site's image tool, in a new chat. */
export const createDoubaoImageBackend: AdapterFactory<ImageAdapter> = (context, modelId) => ({
	waitsItsTurn: true,
	generate: async ({ prompt, n = 1, ratio, chosenRatio, refImages = [] }, options) => {
		if (n > 1) throw new Failure(reason('doubaoOneImage', { count: n }))
		if (refImages.length > MAX_REFERENCES)
			throw new Failure(reason('doubaoReferences', { limit: MAX_REFERENCES, count: refImages.length }))
		const { home, mediaHosts } = siteOf('doubao-web', context.baseURL)
		const hasReferences = refImages.length > 0
		// An id that isn't in `MODELS` gives `undefined`, and the model that the site has set
		// stays. With references, `ratio` is ignored and only `chosenRatio` counts.
		const choice = { model: MODELS.get(modelId), ratio: hasReferences ? chosenRatio : ratio }
		const text = hasReferences ? prompt : `生成图片：${prompt}`
		const noQuota = reason('doubaoNoImages')

		const result = await withDoubaoReferences(refImages, (references) =>
			orderFromSite({
				context,
				options,
				site: 'Doubao',
				media: 'image',
				url: `${home}/chat/`,
				tools: doubaoTools,
				parked: noQuota,
				work: async (page, sending) => {
					await prepare(page, choice, references)
					// Has to be counted after the composer is set up and before the text is sent.
					// If the count is 1 here, only a second such phrase means a refusal.
					const said = innocentCounts(PHRASES, await countPhrases(page, PHRASES), text)
					return await makePicture(page, {
						site: 'Doubao',
						text,
						references: references.length,
						usualHosts: mediaHosts.picture,
						sending,
						press: () => pressSend(page),
						checkRefusal: async () => {
							if ((await countPhrases(page, PHRASES)).refused > said.refused) throw new SiteQuotaError(noQuota)
						},
					})
				},
			}),
		)
		return await downloadResult(result, options)
	},
})

async function prepare(
	page: DoubaoPage,
	{ model, ratio }: { model?: string; ratio?: string },
	references: string[],
): Promise<void> {
	await untilComposer(page, 'Doubao')
	if (!(await openToolChip(page, '图像生成', '模型')))
		await fail(page, 'Doubao image tool was not available in the composer')
	// The tool has to be open first, because `openToolChip` may start a new chat between its
	// attempts.
	await attachReferences(page, references)
	if (model && !(await pickMenuOption(page, '模型', model)))
		throw new Error('Doubao image model picker was not available in the composer')
	// `false` only means that the control is missing. A ratio that it doesn't offer already throws
	// in `checkChosen`.
	if (ratio && !(await pickSegmentedOption(page, RATIO_CONTROL, ratio)))
		await fail(page, 'Doubao image ratio control was not available in the composer')
}
