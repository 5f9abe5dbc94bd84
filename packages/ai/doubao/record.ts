/*
 * Describes Doubao as data: how its model list and errors are read, what each model takes and
 * costs, and which model replaces another. Offers that several models share are built once at the
 * top and spread into theirs, where a field written after the spread wins. `filmCost` reads the
 * prices of a second from here, so they have to be for films in 16:9, under keys such as "720P"
 * that it also knows.
 */
import { openAiList } from '../modelLists'
import { defaults, films, lengths, model, pictures, price, type VendorRecord } from '../vendorRecord'

/**
 * Shared by the three Seedream models, so a change reaches all of them. Each ratio has sides in
 * `SIDES` of the image adapter, the upright ones by swapping. A ratio that is missing there would
 * be ordered as a bare resolution, and the model would choose the shape.
 */
const picture = pictures({
	takes: ['words', 'references'],
	ratios: ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3', '21:9'],
	resolutions: ['1K', '1.5K', '2K'],
	references: { images: 10, videos: 0, audios: 0 },
})

/**
 * Removing `adaptive` here would take it from each film model. Seedance 1.0 Pro filters it out of
 * its `ratios` but keeps it in its `framedRatios`.
 */
const FILM_RATIOS = ['16:9', '9:16', '1:1', '4:3', '3:4', '21:9', 'adaptive']
/**
 * Used by the Seedance 2.5 models and, through `seedance2Film`, by those of 2.0. Without `as
 * const` the entries of `takes` would widen to plain strings.
 */
const film = {
	takes: ['words', 'frame', 'frames', 'references'],
	ratios: FILM_RATIOS,
	sound: [false, true],
} as const
/** What all Seedance 2.0 models offer. */
const seedance2Film = {
	...film,
	framedRatios: FILM_RATIOS,
	seconds: lengths(4, 15),
	references: { images: 9, videos: 3, audios: 3 },
}

/**
 * The pattern for Seedance 1.0 Pro in `retired` ends right after `pro`, so it catches the name
 * without a date, while the dated model stays usable. `newest` captures six digits, "260628" from
 * `doubao-seedance-2-5-260628`, and names with `flash`, `fast` or `mini` don't match, so none of
 * those is taken for the latest model. A resolution without a price, such as "4K" for Seedance
 * 2.0, gives no cost in `filmCost`.
 */
export const doubaoRecord: VendorRecord = {
	name: 'Doubao (Volcengine)',
	chineseName: '豆包（火山引擎）',
	promptLanguage: 'zh',
	type: 'doubao',
	tile: { letters: 'DB', color: '#1664ff' },
	anthropicHost: undefined,
	host: 'https://ark.cn-beijing.volces.com/api/v3',
	keyPage: 'https://console.volcengine.com/ark',
	// The vendor's list also contains models that were switched off.
	list: {
		...openAiList,
		// Both "Shutdown" and "Retiring" mark a model as leaving, in upper or lower case. `String`
		// turns a missing status into the word "undefined", which doesn't match, so a model
		// without a status counts as staying.
		read: ({ id, status }) => ({ id, isLeaving: /shutdown|retir|offline/i.test(String(status)) }),
	},
	signs: {
		gone: /InvalidEndpointOrModel\.NotFound/,
		closed: /ModelNotOpen|ModelIDAccessDisabled/,
		busy: /RateLimitExceeded|ServerOverloaded/,
		accountEmpty: /AccountOverdueError|AccountQuotaExceeded|SetLimitExceeded/,
	},
	defaults: defaults({ Image: 'doubao-seedream-5-5-261028', Video: 'doubao-seedance-2-5-260628' }),
	models: [
		model('doubao-seedream-5-5-261028', 'Seedream 5.5', ['Image'], {
			offer: picture,
			price: price('image', { '1K': 0.02, '1.5K': 0.02, '2K': 0.035 }, { free: 0, usd: 0.008 }),
			successors: ['doubao-seedream-5-0-pro-260628', 'doubao-seedream-5-0-flash-260915'],
		}),
		model('doubao-seedream-5-0-pro-260628', 'Seedream 5.0 Pro', ['Image'], {
			offer: picture,
			successors: ['doubao-seedream-5-5-261028', 'doubao-seedream-5-0-flash-260915'],
		}),
		model('doubao-seedream-5-0-flash-260915', 'Seedream 5.0 Flash', ['Image'], {
			offer: picture,
			price: price('image', 0.017),
			successors: ['doubao-seedream-5-5-261028'],
		}),
		model('doubao-seedance-2-5-260628', 'Seedance 2.5', ['Video'], {
			offer: films({
				...film,
				resolutions: ['480P', '720P', '1080P'],
				seconds: lengths(4, 30),
				references: { images: 30, videos: 3, audios: 3 },
			}),
			price: price('second', { '480P': 0.11, '720P': 0.23, '1080P': 0.57 }),
			successors: ['doubao-seedance-2-5-flash-261115', 'doubao-seedance-2-0-260128', 'doubao-seedance-2-0-fast-260128'],
		}),
		model('doubao-seedance-2-5-flash-261115', 'Seedance 2.5 Flash', ['Video'], {
			offer: films({
				...film,
				resolutions: ['480P', '720P'],
				seconds: lengths(4, 30),
				references: { images: 10, videos: 3, audios: 3 },
			}),
			price: price('second', { '480P': 0.07, '720P': 0.15 }),
			successors: ['doubao-seedance-2-5-260628', 'doubao-seedance-2-0-260128'],
		}),
		model('doubao-seedance-2-0-260128', 'Seedance 2.0', ['Video'], {
			offer: films({ ...seedance2Film, resolutions: ['480P', '720P', '1080P', '4K'] }),
			price: price('second', { '480P': 0.07, '720P': 0.15, '1080P': 0.37 }),
			successors: ['doubao-seedance-2-5-260628', 'doubao-seedance-2-0-fast-260128'],
		}),
		model('doubao-seedance-2-0-fast-260128', 'Seedance 2.0 Fast', ['Video'], {
			offer: films({ ...seedance2Film, resolutions: ['480P', '720P'] }),
			price: price('second', { '480P': 0.056, '720P': 0.12 }),
			successors: ['doubao-seedance-2-5-flash-261115'],
		}),
		model('doubao-seedance-2-0-mini-260615', 'Seedance 2.0 Mini', ['Video'], {
			offer: films({ ...seedance2Film, resolutions: ['480P', '720P'] }),
			price: price('second', { '480P': 0.035, '720P': 0.076 }),
			successors: ['doubao-seedance-2-5-flash-261115'],
		}),
		// The vendor will remove this model soon. Users who have it can use it until then.
		model('doubao-seedance-1-0-pro-250528', 'Seedance 1.0 Pro', ['Video'], {
			offer: films({
				ratios: FILM_RATIOS.filter((ratio) => ratio !== 'adaptive'),
				framedRatios: FILM_RATIOS,
				resolutions: ['480P', '720P', '1080P'],
				seconds: lengths(2, 12),
			}),
			standIns: ['doubao-seedance-2-5-260628'],
			successors: ['doubao-seedance-2-5-260628', 'doubao-seedance-2-5-flash-261115'],
		}),
	],
	retired: [
		[/^doubao-seedream-(3-0|5-0-lite)/, 'doubao-seedream-5-5-261028'],
		// The vendor has never accepted names without a date.
		[/^doubao-seedance-1[.-]0-pro$/, 'doubao-seedance-2-5-260628'],
	],
	// The group is the date in the model's name, so the latest model is used.
	newest: { Image: /^doubao-seedream-\d+-\d+(?:-pro)?-(\d{6})$/, Video: /^doubao-seedance-\d+-\d+-(\d{6})$/ },
}
