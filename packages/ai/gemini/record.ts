/*
 * Holds the facts about Gemini that other code looks up: addresses, models with their offers and
 * prices, and patterns for errors and model ids. The picture models share one offer and one price
 * table, which the larger model extends with "8K". The adapters depend on this data, for example
 * `geminiBase` on the host and the picture adapter on the prices.
 */
import { geminiList } from '../modelLists'
import { defaults, films, lengths, model, pictures, price, type VendorRecord, VISION } from '../vendorRecord'

/**
 * Shared by both picture models, so a change here affects both. The newer one copies it and adds
 * "8K" to the resolutions.
 */
const picture = pictures({
	takes: ['words', 'references'],
	ratios: ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3', '4:5', '5:4', '21:9', '4:1', '1:4', '8:1', '1:8'],
	resolutions: ['1K', '2K', '4K'],
	references: { images: 14, videos: 0, audios: 0 },
})
/**
 * Dollars per picture. The keys must match the offered resolutions, because `costOf` looks the
 * price up by resolution and reports no cost if there is no entry.
 */
const pictureUsd = { '1K': 0.0336, '2K': 0.0504, '4K': 0.113 }

/**
 * `host` and `keyPage` must stay set, because `geminiBase` and `geminiRefusal` read them without a
 * check. The host already contains its version, so `geminiBase` adds none. The two picture models
 * name each other as successors, so following successors doesn't end by itself. In `newest` the
 * group captures the version: "gemini-3.8-flash" gives "3.8", while "gemini-3.5-flash-lite"
 * doesn't match.
 */
export const geminiRecord: VendorRecord = {
	name: 'Google Gemini',
	chineseName: undefined,
	promptLanguage: 'en',
	type: 'gemini',
	tile: { letters: 'GE', color: '#4285f4' },
	anthropicHost: undefined,
	host: 'https://generativelanguage.googleapis.com/v1beta',
	keyPage: 'https://aistudio.google.com/apikey',
	list: geminiList,
	// Accounts without a paid plan also get a 429 that asks to wait. Its "limit: 0" shows that waiting doesn't help.
	signs: {
		accountEmpty: /^402 |^429 .*limit: 0\b/is,
		gone: /^404 .*\bmodels\/\S+ is (not found|no longer available)/is,
	},
	defaults: defaults({ Text: 'gemini-3.8-flash', Image: 'gemini-nano-banana-3', Video: 'gemini-omni-1.2-flash' }),
	models: [
		model('gemini-3.8-flash', 'Gemini 3.8 Flash', VISION, { successors: ['gemini-flash-latest'] }),
		model('gemini-3.5-flash-lite', 'Gemini 3.5 Flash Lite', VISION, { successors: ['gemini-flash-lite-latest'] }),
		model('gemini-pro-latest', 'Gemini Pro', VISION, { successors: ['gemini-3.8-flash'] }),
		model('gemini-nano-banana-3', 'Nano Banana 3', ['Image'], {
			offer: { ...picture, resolutions: [...picture.resolutions, '8K'] },
			price: price('image', { ...pictureUsd, '8K': 0.34 }),
			successors: ['gemini-nano-banana-2.1'],
		}),
		model('gemini-nano-banana-2.1', 'Nano Banana 2.1', ['Image'], {
			offer: picture,
			price: price('image', pictureUsd),
			successors: ['gemini-nano-banana-3'],
		}),
		model('gemini-omni-1.2-flash', 'Gemini Omni 1.2 Flash', ['Video'], {
			offer: films({
				takes: ['words', 'frame', 'frames', 'references'],
				ratios: ['16:9', '9:16'],
				framedRatios: ['16:9', '9:16'],
				resolutions: ['360P', '720P', '1080P', '4K'],
				seconds: lengths(3, 15),
				secondsBetween: lengths(3, 10),
				references: { images: 6, videos: 0, audios: 0 },
			}),
			price: price('second', { '360P': 0.023, '720P': 0.0695, '1080P': 0.104, '4K': 0.209 }),
		}),
	],
	retired: [
		[/^(gemini-2\.5-flash-image|gemini-3\.1-flash-image|imagen-.*)$/, 'gemini-nano-banana-3'],
		[/^(veo-.*|gemini-omni-1\.1-flash)$/, 'gemini-omni-1.2-flash'],
		['gemini-2.5-flash', 'gemini-3.5-flash-lite'],
		[/^gemini-(2\.5|1\.5)-pro$/, 'gemini-3.8-flash'],
	],
	newest: {
		Image: /^gemini-nano-banana-([\d.]+)$/,
		Video: /^gemini-omni-([\d.]+)-flash$/,
		Text: /^gemini-([\d.]+)-flash$/,
	},
}
