/*
 * Describes OpenAI to the rest of the program as data: its host, error patterns, models with their
 * successors, and chat habits. The small functions above the record look only at a model's id, and
 * the chat habits call them for each model. Both image models share one offer.
 */
import { openAiList } from '../modelLists'
import { defaults, model, pictures, price, type VendorRecord, VISION } from '../vendorRecord'

/**
 * Both image models refer to this one object, so a change to its ratios or limits affects both.
 */
const picture = pictures({
	takes: ['words', 'references'],
	ratios: ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3', '21:9'],
	references: { images: 16, videos: 0, audios: 0 },
})

/** GPT-3 and GPT-4 models can't think, but they accept a temperature. */
const isClassic = (model: string): boolean => /gpt-[34]/.test(model)

/** The `reasoning_effort` that keeps the thinking short. `none` is only sent to models that are known to accept it. */
const leastEffort = (model: string) => (/^gpt-(5\.6-|6-|6\.1-terra)/.test(model) ? 'none' : 'low')

/**
 * Each `retired` entry pairs a pattern of old ids with a replacement, so `gpt-4o-mini` leads to
 * `gpt-6-luna`. The speech ids have `undefined` because nothing here replaces them. The patterns
 * are anchored at both ends, so longer ids with the same beginning don't match.
 */
export const openaiRecord: VendorRecord = {
	name: 'OpenAI',
	chineseName: undefined,
	promptLanguage: 'en',
	type: 'openai',
	tile: { letters: 'OA', color: '#10a37f' },
	anthropicHost: undefined,
	host: 'https://api.openai.com/v1',
	keyPage: 'https://platform.openai.com/api-keys',
	list: openAiList,
	signs: {
		accountEmpty: /insufficient_quota|exceeded_current_quota/,
		gone: /model_not_found|invalid_value .*model.*does not exist/,
	},
	defaults: defaults({ Text: 'gpt-6.1-sol', Image: 'gpt-image-2.6-flare' }),
	models: [
		model('gpt-6.2-sol', 'GPT-6.2 Sol', VISION, { successors: ['gpt-6.1-sol'] }),
		model('gpt-6.1-sol', 'GPT-6.1 Sol', VISION, { successors: ['gpt-6.2-sol', 'gpt-6-sol'] }),
		model('gpt-6.1-terra', 'GPT-6.1 Terra', VISION, { successors: ['gpt-6.1-sol'] }),
		model('gpt-6-luna', 'GPT-6 Luna', VISION, { successors: ['gpt-6.1-terra'] }),
		model('gpt-image-2.6-flare', 'GPT Image 2.6 Flare', ['Image'], {
			offer: picture,
			// The price at medium quality, which the adapter asks for.
			price: price('image', 0.043),
			successors: ['gpt-image-2.6-sunburst'],
		}),
		model('gpt-image-2.6-sunburst', 'GPT Image 2.6 Sunburst', ['Image'], {
			offer: picture,
			successors: ['gpt-image-2.6-flare'],
		}),
	],
	retired: [
		[/^(dall-e-[23]|gpt-image-(1|1-mini|1\.5)|chatgpt-image-latest)$/, 'gpt-image-2.6-flare'],
		[/^gpt-4(o|\.1)(-mini)?$/, 'gpt-6-luna'],
		[/^(o3|o3-mini|gpt-5)$/, 'gpt-6-sol'],
		[/^(whisper-1|tts-1|tts-1-hd)$/, undefined],
	],
	newest: { Image: /^gpt-image-([\d.]+)-flare$/, Text: /^gpt-(\d+(?:\.\d+)?)-sol$/ },
	chat: {
		// Classic models get no `reasoning_effort` at all. Of the others, `gpt-6-luna` gets
		// `none`, but `gpt-6.1-sol` gets `low`, because of the 6.1 models the pattern only covers
		// `terra`.
		leastThinking: (model) => (isClassic(model) ? {} : { reasoning_effort: leastEffort(model) }),
		takesTemperature: isClassic,
		limit: 'max_completion_tokens',
		toolsBy: 'responses',
	},
}
