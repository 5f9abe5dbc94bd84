import { ollamaList } from '../modelLists'
import { defaults, type VendorRecord } from '../vendorRecord'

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
	// Ollama only has the models that the user has installed.
	defaults: defaults({}),
	models: [],
	retired: [],
	newest: {},
}
