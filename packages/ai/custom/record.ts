/*
 * Describes a vendor with no host, models or error patterns of its own, so its address has to come
 * from the provider's context.
 */
import { openAiList } from '../modelLists'
import { defaults, type VendorRecord } from '../vendorRecord'

export const customRecord: VendorRecord = {
	name: 'Custom',
	chineseName: undefined,
	promptLanguage: 'en',
	type: 'custom',
	tile: { letters: 'CU', color: '#888888' },
	anthropicHost: undefined,
	host: undefined,
	keyPage: undefined,
	list: openAiList,
	signs: {},
	defaults: defaults({}),
	models: [],
	retired: [],
	newest: {},
}
