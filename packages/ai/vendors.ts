import type { ModelCapability } from '#shared'
import { agnesRecord } from './agnes/record'
import { anthropicRecord } from './anthropic/record'
import { customRecord } from './custom/record'
import { dashscopeRecord } from './dashscope/record'
import { doubaoRecord } from './doubao/record'
import { falRecord } from './fal/record'
import { geminiRecord } from './gemini/record'
import { minimaxRecord } from './minimax/record'
import { ollamaRecord } from './ollama/record'
import { openaiRecord } from './openai/record'
import { SERVICE_RECORDS } from './services/records'
import { SITE_RECORDS } from './sites/records'
import { defaults, type Given, type ModelRecord, type VendorRecord } from './vendorRecord'
import { viduRecord } from './vidu/record'
import { zhipuRecord } from './zhipu/record'

/** The records of the vendors whose adapters are in this folder, by vendor type. */
export const VENDOR_RECORDS: Readonly<Record<string, VendorRecord>> = {
	gemini: geminiRecord,
	minimax: minimaxRecord,
	openai: openaiRecord,
	anthropic: anthropicRecord,
	ollama: ollamaRecord,
	custom: customRecord,
	doubao: doubaoRecord,
	dashscope: dashscopeRecord,
	vidu: viduRecord,
	zhipu: zhipuRecord,
	fal: falRecord,
	agnes: agnesRecord,
}

/** All records by vendor type. Those of services that offer another vendor's API are stored by provider id. */
export const RECORDS: Readonly<Record<string, VendorRecord>> = {
	...VENDOR_RECORDS,
	...SERVICE_RECORDS,
	...SITE_RECORDS,
}

/** What `recordOf` returns for vendors without a record, such as those from plugins. */
const UNKNOWN_VENDOR: VendorRecord = {
	name: '',
	chineseName: undefined,
	promptLanguage: 'en',
	type: '',
	tile: { letters: '', color: '#888888' },
	anthropicHost: undefined,
	host: undefined,
	keyPage: undefined,
	list: undefined,
	signs: {},
	defaults: defaults({}),
	models: [],
	retired: [],
	newest: {},
}

export const recordOf = (type = ''): VendorRecord => (Object.hasOwn(RECORDS, type) ? RECORDS[type]! : UNKNOWN_VENDOR)

/** A provider, or the `ProviderContext` that its adapter gets. */
export interface Asked {
	type: string
	/** `undefined` means the vendor's own address. */
	baseURL?: string
}

/** Includes the port, because several services may run on the same computer. */
const hostOf = (url: string): string => (URL.canParse(url) ? new URL(url).host : '')

/**
 * The record of the vendor whose own address this is. `undefined` for a relay, which passes requests on to vendors and
 * may have other models.
 */
export function ownRecordOf({ type, baseURL }: Asked): VendorRecord | undefined {
	const record = recordOf(type)
	if (!baseURL) return record.host ? record : undefined
	const asked = hostOf(baseURL)
	const isOwn = ({ host = '' }: VendorRecord) => asked !== '' && hostOf(host) === asked
	return isOwn(record) ? record : Object.values(RECORDS).find(isOwn)
}

export const modelRecordOf = (type: string | undefined, modelId: string): ModelRecord | undefined =>
	recordOf(type).models.find(({ id }) => id.toLowerCase() === modelId.toLowerCase())

/** The model that is used if none was chosen. */
export const defaultModelFor = (asked: Asked, capability: ModelCapability): string | undefined =>
	(ownRecordOf(asked) ?? recordOf(asked.type)).defaults[capability]

/** The model itself, or a stand-in if only that one takes what the order contains. */
export function modelTaking(type: string | undefined, modelId: string, given: Given): string {
	const takes = (id: string) => modelRecordOf(type, id)?.offer?.takes.includes(given)
	const record = modelRecordOf(type, modelId)
	if (!record?.offer || takes(modelId)) return modelId
	return record.standIns.find(takes) ?? modelId
}

/** The current name of a stored model. `undefined` if the model is gone and has no successor. */
export function currentModel(asked: Asked, modelId: string): string | undefined {
	const retired = ownRecordOf(asked)?.retired.find(([name]) =>
		typeof name === 'string' ? name === modelId : name.test(modelId),
	)
	return retired ? retired[1] : modelId
}
