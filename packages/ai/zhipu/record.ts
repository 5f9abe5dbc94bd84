import { openAiList } from '../modelLists'
import { defaults, films, model, TEXT, type VendorRecord, VISION } from '../vendorRecord'

export const zhipuRecord: VendorRecord = {
	name: 'Zhipu BigModel',
	chineseName: '智谱',
	type: 'zhipu',
	tile: { letters: 'ZP', color: '#3859ff' },
	anthropicHost: 'https://open.bigmodel.cn/api/anthropic',
	host: 'https://open.bigmodel.cn/api/paas/v4',
	keyPage: 'https://open.bigmodel.cn/usercenter/apikeys',
	list: openAiList,
	signs: { gone: /\b1211\b/, closed: /\b1220\b/, busy: /\b130[235]\b/, broke: /\b1113\b/ },
	defaults: defaults({ Text: 'glm-5.3', Video: 'cogvideox-3' }),
	models: [
		model('glm-5.3', 'GLM-5.3', TEXT, { successors: ['glm-5.2'] }),
		model('glm-5.3-flash', 'GLM-5.3 Flash', VISION, { successors: ['glm-5v-turbo'] }),
		model('glm-5v-turbo', 'GLM-5V Turbo', VISION, { successors: ['glm-5.3-flash'] }),
		model('cogvideox-3', 'CogVideoX-3', ['Video'], {
			offer: films({
				ratios: ['16:9', '9:16', '1:1'],
				resolutions: ['720P', '1080P', '4K'],
				seconds: [5, 10],
				sound: [false, true],
			}),
			// By the film, whatever its length: no unit that is counted here.
			price: undefined,
		}),
	],
	retired: [['cogvideox', 'cogvideox-3']],
	newest: {},
}
