import { openAiList } from '../modelLists'
import { chatHabits, defaults, films, model, pictures, price, TEXT, type VendorRecord, VISION } from '../vendorRecord'

export const zhipuRecord: VendorRecord = {
	name: 'Zhipu BigModel',
	chineseName: '智谱',
	promptLanguage: 'zh',
	type: 'zhipu',
	tile: { letters: 'ZP', color: '#3859ff' },
	anthropicHost: 'https://open.bigmodel.cn/api/anthropic',
	host: 'https://open.bigmodel.cn/api/paas/v4',
	keyPage: 'https://open.bigmodel.cn/usercenter/apikeys',
	list: openAiList,
	signs: { gone: /^\d+ 1211\b/, closed: /^\d+ 1220\b/, busy: /^\d+ 130[235]\b/, accountEmpty: /^\d+ 1113\b/ },
	chat: chatHabits(() => ({ thinking: { type: 'disabled' } })),
	defaults: defaults({ Text: 'glm-5.3', Image: 'glm-image', Video: 'cogvideox-3' }),
	models: [
		model('glm-5.3', 'GLM-5.3', TEXT, { successors: ['glm-5.2'] }),
		model('glm-5.3-flash', 'GLM-5.3 Flash', VISION, { successors: ['glm-5v-turbo'] }),
		model('glm-5v-turbo', 'GLM-5V Turbo', VISION, { successors: ['glm-5.3-flash'] }),
		model('glm-image', 'GLM-Image', ['Image'], {
			offer: pictures({ ratios: ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3'] }),
			price: price('image', 0.015),
		}),
		model('cogvideox-3', 'CogVideoX-3', ['Video'], {
			offer: films({
				ratios: ['16:9', '9:16', '1:1', '17:9'],
				resolutions: ['720P', '1080P', '4K'],
				seconds: [5, 10],
				sound: [false, true],
				// The vendor has few sizes. With a first frame none is sent, so that the film has the ratio of the frame.
				framedRatios: ['adaptive'],
				limits: [
					{ ratio: '9:16', resolutions: ['720P', '1080P'] },
					...['1:1', '17:9', 'adaptive'].map((ratio) => ({ ratio, resolutions: [] })),
				],
			}),
			// Each film costs the same, whatever its length. `PriceUnit` has no unit for that.
			price: undefined,
		}),
	],
	retired: [['cogvideox', 'cogvideox-3']],
	newest: { Video: /^cogvideox-([\d.]+)$/, Text: /^glm-([\d.]+)$/ },
}
