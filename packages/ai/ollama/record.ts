import { ollamaList } from '../modelLists'
import { defaults, model, TEXT, type VendorRecord, VISION } from '../vendorRecord'

export const ollamaRecord: VendorRecord = {
	name: 'Ollama',
	chineseName: undefined,
	promptLanguage: 'en',
	type: 'ollama',
	tile: { letters: 'OL', color: '#3c3c3c' },
	anthropicHost: 'http://127.0.0.1:11434',
	host: 'http://127.0.0.1:11434',
	keyPage: undefined,
	list: ollamaList,
	signs: {},
	defaults: defaults({ Text: 'llama3.1' }),
	models: [
		model('llama3.3', 'Llama 3.3', TEXT),
		model('qwen2.5-coder', 'Qwen2.5 Coder', TEXT),
		model('deepseek-r1', 'DeepSeek R1', TEXT),
		model('llava', 'LLaVA', VISION),
	],
	retired: [],
	newest: {},
}
