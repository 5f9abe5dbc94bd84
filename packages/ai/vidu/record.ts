/*
 * Describes Vidu as plain data: where its API is, how its refusals are recognised, and which film
 * models it has, with what each can do and costs. Resolutions link the parts: the spelling in an
 * offer, such as "720P", is also the key in that model's price table, so a new resolution has to
 * be added in both places.
 */
import { defaults, films, lengths, model, price, type VendorRecord } from '../vendorRecord'

/**
 * Prices count seconds of film: eight seconds of `viduq3-pro` at 720P come to 8 × 0.1 = 0.8. The
 * patterns in `signs` have no anchors, so they match anywhere in the text they are tested on.
 */
export const viduRecord: VendorRecord = {
	name: 'Vidu',
	chineseName: undefined,
	promptLanguage: 'zh',
	type: 'vidu',
	tile: { letters: 'VI', color: '#0f766e' },
	anthropicHost: undefined,
	host: 'https://api.vidu.cn',
	keyPage: 'https://platform.vidu.cn/api-keys',
	list: undefined,
	signs: { gone: /ModelUnavailable/, closed: /Forbidden/, accountEmpty: /CreditInsufficient/ },
	defaults: defaults({ Video: 'viduq3-pro' }),
	models: [
		model('viduq3-pro', 'Vidu Q3 Pro', ['Video'], {
			offer: films({
				ratios: ['16:9', '9:16', '1:1', '4:3', '3:4'],
				resolutions: ['540P', '720P', '1080P'],
				seconds: lengths(1, 16),
				sound: [false, true],
			}),
			price: price('second', { '540P': 0.045, '720P': 0.1, '1080P': 0.12 }),
			standIns: ['viduq3'],
			successors: ['viduq3-turbo'],
		}),
		model('viduq3', 'Vidu Q3 · References', ['Video'], {
			offer: films({
				takes: ['references'],
				ratios: ['16:9', '9:16', '1:1'],
				resolutions: ['540P', '720P', '1080P'],
				seconds: lengths(3, 16),
				sound: [false, true],
				references: { images: 7, videos: 0, audios: 0 },
			}),
			price: price('second', { '540P': 0.035, '720P': 0.06, '1080P': 0.075 }),
			standIns: ['viduq3-pro'],
			successors: ['viduq3-turbo'],
		}),
		model('viduq4-preview', 'Vidu Q4 Preview', ['Video'], {
			offer: films({
				takes: ['frame', 'references'],
				ratios: ['16:9', '9:16', '1:1'],
				resolutions: ['540P', '720P', '1080P', '2K', '4K'],
				seconds: lengths(3, 16),
				sound: [false, true],
				references: { images: 15, videos: 0, audios: 0 },
			}),
			price: price('second', { '540P': 0.045, '720P': 0.095, '1080P': 0.12, '2K': 0.19, '4K': 0.39 }),
			standIns: ['viduq3-pro'],
			successors: ['viduq3-pro'],
		}),
	],
	retired: [],
	newest: {},
}
