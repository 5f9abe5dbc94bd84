/*
 * Describes DashScope as data: its addresses, the patterns that sort its errors, and its models
 * with their offers, prices and replacements. The constants at the top are shared, so the three
 * HappyHorse models differ only in what they take, and a change to a shared constant reaches each
 * model that uses it.
 */
import { openAiList } from '../modelLists'
import {
	chatHabits,
	countsUpTo,
	defaults,
	films,
	lengths,
	model,
	pictures,
	price,
	TEXT,
	type VendorRecord,
	VISION,
} from '../vendorRecord'
import { textHost } from './hosts'

/**
 * Shared by both Qwen-Image models. Each ratio here has an entry in `SIZES` of the image adapter;
 * one added only here would be ordered without a size.
 */
const picture = pictures({
	takes: ['words', 'references'],
	ratios: ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3', '21:9'],
	resolutions: ['1K', '2K'],
	counts: countsUpTo(6),
	references: { images: 3, videos: 0, audios: 0 },
})

/**
 * The prices use these names as keys, so a resolution added here has no price until `happyPrice`
 * and the price of the Wan model get one too.
 */
const RESOLUTIONS = ['480P', '720P', '1080P']
/**
 * The `i2v` model replaces these with an empty list, because its order carries no ratio.
 */
const HAPPY_RATIOS = ['16:9', '9:16', '1:1', '4:3', '3:4', '4:5', '5:4', '9:21', '21:9']
/**
 * Dollars for one second of film, so five seconds at 720P cost 5 × 0.14 = 0.70.
 */
const happyPrice = price('second', { '480P': 0.07, '720P': 0.14, '1080P': 0.18 })
const happy = { ratios: HAPPY_RATIOS, resolutions: RESOLUTIONS, seconds: lengths(3, 15) }
/**
 * These ids steer the order as well: `formOf` reads `t2v`, `i2v` or `r2v` from them to decide
 * which inputs are allowed. `wan3.0-video` has no such part and so counts as taking all of them.
 */
const WORDS = 'happyhorse-1.1-t2v'
const PICTURE = 'happyhorse-1.1-i2v'
const REFERENCES = 'happyhorse-1.1-r2v'
const ALL = 'wan3.0-video'

/**
 * `retired` leads old names to a current model, for example `qwen3-coder-plus` to `qwen3.8-max`.
 * The patterns in `newest` capture the version, "3.0" from `qwen-image-3.0`, and their end anchors
 * keep variants such as `qwen-image-3.0-pro` out.
 */
export const dashscopeRecord: VendorRecord = {
	name: 'Alibaba Cloud Bailian',
	chineseName: '阿里云百炼',
	promptLanguage: 'zh',
	type: 'dashscope',
	tile: { letters: 'BL', color: '#615ced' },
	anthropicHost: 'https://dashscope.aliyuncs.com/apps/anthropic',
	// Texts have another address, which `textHost` derives from this one.
	host: 'https://dashscope.aliyuncs.com/api/v1',
	keyPage: 'https://bailian.console.aliyun.com/?tab=model#/api-key',
	list: { ...openAiList, urls: (host) => [`${textHost(host)}/models`] },
	signs: {
		gone: /Model not exist|ModelNotFound|model_not_found/i,
		closed: /Model\.AccessDenied|AccessDenied\.Unpurchased/,
		busy: /Throttling/,
		accountEmpty: /Arrearage/,
	},
	chat: chatHabits(() => ({ enable_thinking: false })),
	defaults: defaults({ Text: 'qwen3.8-max', Image: 'qwen-image-3.0', Video: WORDS }),
	models: [
		model('qwen3.8-max', 'Qwen3.8 Max', TEXT, { successors: ['qwen-plus'] }),
		model('qwen3.8-flash', 'Qwen3.8 Flash', VISION, { successors: ['qwen-flash'] }),
		model('qwen-plus', 'Qwen Plus', TEXT),
		model('qwen-flash', 'Qwen Flash', TEXT),
		model('qwen-image-3.0', 'Qwen-Image 3.0', ['Image'], {
			offer: picture,
			price: price('image', 0.03, { free: 0, usd: 0.003 }),
			successors: ['qwen-image-3.0-pro'],
		}),
		model('qwen-image-3.0-pro', 'Qwen-Image 3.0 Pro', ['Image'], {
			offer: picture,
			price: price('image', 0.075, { free: 0, usd: 0.003 }),
			successors: ['qwen-image-3.0'],
		}),
		model(WORDS, 'HappyHorse 1.1', ['Video'], {
			offer: films({ ...happy, takes: ['words'] }),
			price: happyPrice,
			standIns: [PICTURE, REFERENCES, ALL],
			successors: [ALL],
		}),
		model(PICTURE, 'HappyHorse 1.1 · Image', ['Video'], {
			offer: films({ ...happy, takes: ['frame'], ratios: [] }),
			price: happyPrice,
			standIns: [WORDS, REFERENCES, ALL],
			successors: [ALL],
		}),
		model(REFERENCES, 'HappyHorse 1.1 · References', ['Video'], {
			offer: films({ ...happy, takes: ['references'], references: { images: 9, videos: 0, audios: 0 } }),
			price: happyPrice,
			standIns: [WORDS, PICTURE, ALL],
			successors: [ALL],
		}),
		model(ALL, 'Wan 3.0', ['Video'], {
			offer: films({
				takes: ['words', 'frame', 'frames', 'references'],
				ratios: ['16:9', '9:16', '1:1', '4:3', '3:4', 'adaptive'],
				framedRatios: ['adaptive'],
				resolutions: RESOLUTIONS,
				seconds: lengths(2, 30),
				sound: [false, true],
				references: { images: 10, videos: 5, audios: 5 },
			}),
			price: price('second', { '480P': 0.05, '720P': 0.1, '1080P': 0.2 }),
			successors: [WORDS],
		}),
	],
	retired: [
		['qwen-turbo', 'qwen-flash'],
		['qwen-vl-max', 'qwen3.8-flash'],
		[/^qwen3-(max|coder-plus)$/, 'qwen3.8-max'],
	],
	newest: { Text: /^qwen([\d.]+)-max$/, Image: /^qwen-image-([\d.]+)$/, Video: /^wan([\d.]+)-video$/ },
}
