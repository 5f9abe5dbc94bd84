/*
 * Describes Agnes-AI as plain data: where its API is, how a busy answer is recognised, and what
 * its models take, make and cost. One shared base for pictures and one for films hold what the
 * models have in common, and single models spread them to add their own limits.
 */
import { openAiList } from '../modelLists'
import { defaults, films, lengths, model, pictures, price, TEXT, type VendorRecord, VISION } from '../vendorRecord'

const PICTURE_RATIOS = ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3', '21:9']
/**
 * The 2.1 and 2.0 models use this as it stands. The 2.5 model adds resolutions up to "4K", which
 * `sizeOf` in `image.ts` turns into a factor of 4.
 */
const picture = pictures({
	takes: ['words', 'references'],
	ratios: PICTURE_RATIOS,
	framedRatios: PICTURE_RATIOS,
	references: { images: 14, videos: 0, audios: 0 },
})
/**
 * The picture ratios without 3:2 and 2:3.
 */
const FILM_RATIOS = ['16:9', '9:16', '1:1', '4:3', '3:4', '21:9']
/**
 * Resolutions and references are left to each model, since they differ. `as const` keeps the words
 * in `takes` as literal types when the object is spread.
 */
const film = {
	takes: ['words', 'frame', 'frames', 'references'],
	ratios: FILM_RATIOS,
	framedRatios: FILM_RATIOS,
	seconds: lengths(4, 12),
} as const

/**
 * Successors can form circles: `agnes-2.5-flash` and `agnes-3.0-flash` name each other, so code
 * that follows them needs an end. The patterns in `newest` capture the version number; the one for
 * films doesn't match `agnes-video-2.5-flash`.
 */
export const agnesRecord: VendorRecord = {
	name: 'Agnes-AI (Sapiens)',
	chineseName: undefined,
	promptLanguage: 'zh',
	type: 'agnes',
	tile: { letters: 'AG', color: '#8b5cf6' },
	anthropicHost: undefined,
	host: 'https://apihub.agnes-ai.com/v1',
	keyPage: 'https://agnes-ai.com',
	list: openAiList,
	signs: { busy: /video_queue_full/ },
	defaults: defaults({ Text: 'agnes-2.5-flash', Image: 'agnes-image-2.5-flash', Video: 'agnes-video-2.5' }),
	models: [
		model('agnes-2.5-flash', 'Agnes-2.5-Flash', VISION, { successors: ['agnes-3.0-flash'] }),
		model('agnes-3.0-flash', 'Agnes-3.0-Flash', TEXT, { successors: ['agnes-2.5-flash'] }),
		model('agnes-2.5-pro', 'Agnes-2.5-Pro', TEXT, { successors: ['agnes-2.5-flash'] }),
		model('agnes-2.5-pro-beta', 'Agnes-2.5-Pro-Beta', TEXT, { successors: ['agnes-2.5-pro'] }),
		model('agnes-image-2.5-flash', 'Agnes-Image-2.5-Flash', ['Image'], {
			offer: { ...picture, resolutions: ['1K', '2K', '3K', '4K'] },
			price: price('image', 0),
			successors: ['agnes-image-2.1-flash'],
		}),
		model('agnes-image-2.1-flash', 'Agnes-Image-2.1-Flash', ['Image'], {
			offer: picture,
			price: price('image', 0),
			successors: ['agnes-image-2.5-flash'],
		}),
		model('agnes-image-2.0-flash', 'Agnes-Image-2.0-Flash', ['Image'], {
			offer: picture,
			price: price('image', 0),
			successors: ['agnes-image-2.5-flash'],
		}),
		model('agnes-video-2.5', 'Agnes-Video-2.5', ['Video'], {
			offer: films({
				...film,
				resolutions: ['720P', '1K', '1080P', '2K'],
				references: { images: 8, videos: 1, audios: 3 },
			}),
			price: price('second', { '720P': 0.025, '1K': 0.04, '1080P': 0.04, '2K': 0.055 }, { free: 5, usd: 0.005 }),
			successors: ['agnes-video-2.5-flash'],
		}),
		model('agnes-video-2.5-flash', 'Agnes-Video-2.5-Flash', ['Video'], {
			offer: films({ ...film, resolutions: ['720P'], references: { images: 5, videos: 0, audios: 3 } }),
			price: price('second', 0),
			successors: ['agnes-video-2.5'],
		}),
	],
	retired: [['agnes-video-v2.0', 'agnes-video-2.5']],
	newest: {
		Image: /^agnes-image-([\d.]+)-flash$/,
		Video: /^agnes-video-([\d.]+)$/,
		Text: /^agnes-([\d.]+)-flash$/,
	},
}
