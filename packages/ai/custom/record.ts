import { openAiList } from '../modelLists'
import { defaults, type VendorRecord } from '../vendorRecord'

export const customRecord: VendorRecord = {
	name: 'Custom',
	host: undefined,
	keyPage: undefined,
	list: openAiList,
	signs: {},
	defaults: defaults({}),
	models: [],
	retired: [],
	newest: {},
}
