/*
 * Describes web sites as vendors, so that their pictures, films and music can be chosen like those
 * of an API. Each offer says what users can set for an order, and several models of a site share
 * one offer object. `picture` and `film` join an offer with a price of zero, and `site` adds the
 * fields that are the same for all sites, such as no key page and no model list. `RECORDS` then
 * merges the finished records with those of the other vendors.
 */
import {
	defaults,
	films,
	type ModelRecord,
	model,
	type Offer,
	pictures,
	price,
	type VendorRecord,
} from '../vendorRecord'

/** The record of a web site that users sign in to. What the site makes counts as free. */
const site = (
	facts: Pick<VendorRecord, 'type' | 'name' | 'chineseName' | 'tile' | 'host'>,
	models: ModelRecord[],
	known: VendorRecord['defaults'],
): VendorRecord => ({
	...facts,
	models,
	defaults: known,
	anthropicHost: undefined,
	promptLanguage: 'zh',
	keyPage: undefined,
	list: undefined,
	signs: {},
	retired: [],
	newest: {},
})

/**
 * The price is 0 and not left out, because an `undefined` price means that the cost is unknown.
 */
const picture = (id: string, name: string, offer: Offer) =>
	model(id, name, ['Image'], { offer, price: price('image', 0) })
/**
 * Free like a picture, but counted by the second.
 */
const film = (id: string, name: string, offer: Offer) =>
	model(id, name, ['Video'], { offer, price: price('second', 0) })
/**
 * Sites take only pictures as references: `references(10)` gives 10 images, 0 videos and 0 audios.
 */
const references = (images: number) => ({ images, videos: 0, audios: 0 })

/**
 * All offers below build on this list, so a ratio added here appears at every site.
 */
const RATIOS = ['16:9', '9:16', '1:1', '4:3', '3:4']
const PICTURE_RATIOS = [...RATIOS, '3:2', '2:3']

/**
 * Without `framedRatios`, `pictures` sets an empty list, so a picture can keep the ratio of its
 * references. `counts` replaces the default choice of up to nine.
 */
const doubaoPicture = pictures({
	takes: ['words', 'references'],
	ratios: PICTURE_RATIOS,
	counts: [1],
	references: references(10),
})
/**
 * `takes` replaces the default of `films`, which includes `frames`, so a first and a last frame
 * together are not offered. The empty `resolutions` means that there is no such setting.
 */
const doubaoFilm = films({
	takes: ['words', 'frame'],
	ratios: [...RATIOS, '21:9'],
	framedRatios: [...RATIOS, '21:9'],
	resolutions: [],
	seconds: [4, 10, 15],
})
/** Yuanbao and Qwen keep the ratio of the previous order, so every order to them needs a ratio. */
const yuanbaoPicture = pictures({
	takes: ['words', 'references'],
	ratios: RATIOS,
	framedRatios: RATIOS,
	counts: [1],
	references: references(10),
})
/**
 * Up to four pictures per order, and the same seven ratios with or without references.
 */
const qwenPicture = pictures({
	takes: ['words', 'references'],
	ratios: PICTURE_RATIOS,
	framedRatios: PICTURE_RATIOS,
	counts: [1, 2, 3, 4],
	references: references(14),
})
/**
 * `secondsBetween` is left out, so `films` copies `seconds` and a film between two frames may also
 * last 2 to 30 seconds in these steps. As `limits` stays empty, each length goes with each
 * resolution, even 30 seconds at 1080P.
 */
const qwenFilm = films({
	takes: ['words', 'frame', 'frames', 'references'],
	ratios: RATIOS,
	framedRatios: RATIOS,
	resolutions: ['480P', '720P', '1080P'],
	seconds: [2, 10, 15, 20, 30],
	sound: [false, true],
	references: references(14),
})

/**
 * Each key equals the record's `type`, because `recordOf` looks records up by that name. The ids
 * in `defaults` must be among the site's models.
 */
export const SITE_RECORDS: Readonly<Record<string, VendorRecord>> = {
	'doubao-web': site(
		{
			type: 'doubao-web',
			name: 'Doubao (Web)',
			chineseName: '豆包（网页）',
			tile: { letters: 'DB', color: '#1664ff' },
			host: 'https://www.doubao.com',
		},
		[
			film('seedance-2.5', 'Seedance 2.5', doubaoFilm),
			film('seedance-2.0', 'Seedance 2.0', doubaoFilm),
			film('seedance-2.0-fast', 'Seedance 2.0 Fast', doubaoFilm),
			film('seedance-2.0-mini', 'Seedance 2.0 Mini', doubaoFilm),
			picture('seedream-5.0-flash', 'Seedream 5.0 Flash', doubaoPicture),
			picture('seedream-5.0-pro', 'Seedream 5.0 Pro', doubaoPicture),
			picture('seedream-4.5', 'Seedream 4.5', doubaoPicture),
			picture('seedream-4.0', 'Seedream 4.0', doubaoPicture),
			model('doubao-music', 'Doubao Music', ['Music'], { price: price('secondAudio', 0) }),
		],
		defaults({ Image: 'seedream-5.0-flash', Video: 'seedance-2.5', Music: 'doubao-music' }),
	),
	'yuanbao-web': site(
		{
			type: 'yuanbao-web',
			name: 'Yuanbao (Web)',
			chineseName: '元宝（网页）',
			tile: { letters: 'YB', color: '#00a870' },
			host: 'https://yuanbao.tencent.com',
		},
		[picture('hy-image-3.5-preview', 'Hy Image 3.5 Preview', yuanbaoPicture)],
		defaults({ Image: 'hy-image-3.5-preview' }),
	),
	'qwen-web': site(
		{
			type: 'qwen-web',
			name: 'Qwen (Web)',
			chineseName: '千问（网页）',
			tile: { letters: 'QW', color: '#615ced' },
			host: 'https://www.qianwen.com',
		},
		[
			picture('qwen-image-3.0', 'Qwen-Image 3.0', qwenPicture),
			picture('qwen-image-3.0-pro', 'Qwen-Image 3.0 Pro', qwenPicture),
			picture('wan-2.7-image-pro', 'Wan 2.7-Image Pro', qwenPicture),
			picture('wan-2.7-image', 'Wan 2.7-Image', qwenPicture),
			picture('qwen-image-2.0', 'Qwen-Image 2.0', qwenPicture),
			picture('z-image', 'Z-Image', qwenPicture),
			film('wan-3.0-prime', 'Wan 3.0 Prime', qwenFilm),
			film('wan-3.0', 'Wan 3.0', qwenFilm),
			film('happyhorse-1.1', 'HappyHorse 1.1', qwenFilm),
		],
		defaults({ Image: 'qwen-image-3.0', Video: 'wan-3.0' }),
	),
}
