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

/**
 * What the app knows of each vendor that it speaks to, by its type, in the order in which they are offered. Its adapters
 * are found in the same folder.
 */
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

/** Also of services that speak another vendor's language, by the provider's id, and of web sites. */
export const RECORDS: Readonly<Record<string, VendorRecord>> = {
	...VENDOR_RECORDS,
	...SERVICE_RECORDS,
	...SITE_RECORDS,
}

/** What plugins bring says nothing of itself. */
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

/** Who is asked: a provider, or what an adapter gets of it. */
export interface Asked {
	type: string
	/** None means the vendor's own. */
	baseURL?: string
}

/** With its port: many services run on the same computer. */
const hostOf = (url: string): string => (URL.canParse(url) ? new URL(url).host : '')

/** The vendor whose own address the provider has; nothing for a relay, which may have other models. */
export function ownRecordOf({ type, baseURL }: Asked): VendorRecord | undefined {
	const record = recordOf(type)
	if (!baseURL) return record.host ? record : undefined
	const asked = hostOf(baseURL)
	const isOwn = ({ host = '' }: VendorRecord) => asked !== '' && hostOf(host) === asked
	return isOwn(record) ? record : Object.values(RECORDS).find(isOwn)
}

export const modelRecordOf = (type: string | undefined, modelId: string): ModelRecord | undefined =>
	recordOf(type).models.find(({ id }) => id.toLowerCase() === modelId.toLowerCase())

/** The model that serves where nobody has chosen one. */
export const defaultModelFor = (asked: Asked, capability: ModelCapability): string | undefined =>
	(ownRecordOf(asked) ?? recordOf(asked.type)).defaults[capability]

/** The model itself, or one that takes what is given in its place. */
export function modelTaking(type: string | undefined, modelId: string, given: Given): string {
	const takes = (id: string) => modelRecordOf(type, id)?.offer?.takes.includes(given)
	const record = modelRecordOf(type, modelId)
	if (!record?.offer || takes(modelId)) return modelId
	return record.standIns.find(takes) ?? modelId
}

/** What takes the place of a name that the vendor has no more; the name itself where it is still good. */
export function currentModel(asked: Asked, modelId: string): string | undefined {
	const retired = ownRecordOf(asked)?.retired.find(([name]) =>
		typeof name === 'string' ? name === modelId : name.test(modelId),
	)
	return retired ? retired[1] : modelId
}
