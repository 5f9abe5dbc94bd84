/*
 * Describes the vendor as plain data that other modules look up: addresses, signs of known errors,
 * default models, and what each model offers and costs. `offerOf` reads a model's offer here and
 * falls back to the default model's, so an unknown video model is treated like MiniMax-H3. The
 * host applies when the context has no address; `minimaxHost` cuts off its version for calls that
 * use another one.
 */
import { openAiList } from '../modelLists'
import { defaults, films, lengths, model, pictures, price, TEXT, type VendorRecord, VISION } from '../vendorRecord'

/**
 * Most `signs` expect the HTTP status first and then the vendor's code: "200 1008" means an empty
 * account, and `\b` keeps "200 10081" from matching. A limit narrows the choices for one
 * resolution: 10 seconds at 1080P on Hailuo 02 becomes 6, the only length left there. In `newest`,
 * the group captures the version and `$` excludes variants, so "MiniMax-M3" yields 3 while
 * "MiniMax-M3.1-Flash" doesn't match.
 */
export const minimaxRecord: VendorRecord = {
	name: 'MiniMax',
	chineseName: undefined,
	promptLanguage: 'zh',
	songs: 'instrumental',
	type: 'minimax',
	tile: { letters: 'MM', color: '#f23f5d' },
	anthropicHost: 'https://api.minimaxi.com/anthropic',
	host: 'https://api.minimaxi.com/v1',
	keyPage: 'https://platform.minimaxi.com/user-center/basic-information/interface-key',
	list: openAiList,
	signs: {
		// Code 2013 alone isn't enough, because MiniMax uses it for every invalid order.
		gone: /unknown model|^200 2013 .*\bmodel\b.*not (exist|found)/i,
		closed: /^200 2022\b|\(2022\)/,
		busy: /^(429 |200 1002\b)/,
		accountEmpty: /^(402 |200 1008\b)/,
		wrongKey: /^200 (1004|2049)\b/,
	},
	defaults: defaults({
		Text: 'MiniMax-M3',
		Image: 'image-01',
		Video: 'MiniMax-H3',
		Audio: 'speech-2.8-hd',
		Music: 'music-2.6',
	}),
	models: [
		model('MiniMax-M4', 'MiniMax-M4', VISION, { successors: ['MiniMax-M3'] }),
		model('MiniMax-M3', 'MiniMax-M3', VISION, { successors: ['MiniMax-M4'] }),
		model('MiniMax-M3.1-Flash', 'MiniMax-M3.1-Flash', TEXT, { successors: ['MiniMax-M3'] }),
		model('image-01', 'MiniMax image-01', ['Image'], {
			offer: pictures({ ratios: ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3', '21:9'] }),
			standIns: ['MiniMax-H3-Image'],
			successors: ['MiniMax-H3-Image'],
		}),
		model('MiniMax-H3-Image', 'MiniMax H3 Image', ['Image'], {
			offer: pictures({
				takes: ['words', 'references'],
				ratios: ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3', '21:9'],
				resolutions: ['1K', '2K', '4K'],
				references: { images: 16, videos: 0, audios: 0 },
			}),
			price: price('image', { '1K': 0.014 }),
			successors: ['image-01'],
		}),
		model('MiniMax-H3', 'MiniMax H3', ['Video'], {
			offer: films({
				takes: ['words', 'frame', 'frames', 'references'],
				ratios: ['16:9', '9:16', '1:1', '4:3', '3:4', '21:9'],
				resolutions: ['768P', '2K'],
				seconds: lengths(4, 15),
				references: { images: 9, videos: 3, audios: 3 },
			}),
			price: price('second', { '768P': 0.08, '2K': 0.13 }, { free: 5, usd: 0.04 }),
			successors: ['MiniMax-Hailuo-02'],
		}),
		model('MiniMax-Hailuo-02', 'MiniMax Hailuo 02', ['Video'], {
			offer: films({
				ratios: [],
				resolutions: ['768P', '1080P'],
				seconds: [6, 10],
				limits: [{ resolution: '1080P', seconds: [6] }],
			}),
			price: price('second', 0.05),
			standIns: ['MiniMax-H3'],
			successors: ['MiniMax-H3'],
		}),
		model('speech-2.8-hd', 'MiniMax Speech 2.8 HD', ['Audio'], { successors: ['speech-02-hd'] }),
		model('music-2.6', 'MiniMax Music 2.6', ['Music']),
	],
	retired: [
		[/^MiniMax-M2\.7/, 'MiniMax-M3.1-Flash'],
		['video-01', 'MiniMax-H3'],
		['minimax-Hailuo-2.0-768p', 'MiniMax-H3'],
	],
	newest: {
		Text: /^MiniMax-M([\d.]+)$/,
		Image: /^MiniMax-H([\d.]+)-Image$/,
		Video: /^MiniMax-H([\d.]+)$/,
		Audio: /^speech-([\d.]+)-hd$/,
	},
}
