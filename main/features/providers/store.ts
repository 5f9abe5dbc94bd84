import { type ProviderContext, RECORDS, tasksOf } from '#ai'
import { type AiTask, canMake, Failure, type ModelCapability, type ProviderView, reason } from '#shared'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { providersFile } from '../../core/paths'
import { unprotectSecret } from '../../core/secrets'
import { reportFunnelEvent } from '../telemetry/reportFunnel'
import { pluginVendorNeedsKey, withPluginSettings } from './contributedVendors'
import { getPluginProviderKey } from './pluginKeys'
import {
	applyProviderInput,
	firstModelOf,
	hasOpenSecrets,
	type ProviderInput,
	type ProviderRecord,
	readProviderRecord,
	reprotectRecord,
	toProviderView,
} from './providerRecord'
import { openHeaders } from './secretHeaders'
import { getSessionProvider } from './sessions/registry'

export type { ProviderInput } from './providerRecord'

/** Whose servers also answer without a key. */
const KEYLESS_TYPES = new Set(['ollama', 'custom'])

/** Web accounts are signed in, which takes no key. Of vendors without a record plugins say whether they need one. */
const needsKey = (type: string): boolean =>
	Object.hasOwn(RECORDS, type) ? !KEYLESS_TYPES.has(type) && !getSessionProvider(type) : pluginVendorNeedsKey(type)

export class MissingKeyError extends Failure {
	constructor(providerName: string) {
		super(reason('noKey', { provider: providerName }))
	}
}

const toRecords = (stored: unknown[]): ProviderRecord[] =>
	stored.filter((entry) => typeof entry === 'object' && entry !== null).map(readProviderRecord)

const changeRecords = <Result>(
	change: (records: ProviderRecord[], write: (records: ProviderRecord[]) => Promise<void>) => Promise<Result>,
): Promise<Result> => changeJsonList(providersFile, (stored, write) => change(toRecords(stored), write))

async function readRecords(): Promise<ProviderRecord[]> {
	const stored = await readJsonList(providersFile)
	const haveIds = stored.every((entry) => (entry as ProviderRecord | null)?.id)
	if (haveIds) return toRecords(stored)
	// The ids that they are given now must be theirs at the next read too.
	return changeRecords(async (records, write) => {
		await write(records)
		return records
	})
}

const findRecord = async (id: string): Promise<ProviderRecord | undefined> =>
	(await readRecords()).find((record) => record.id === id)

export const listProviders = async (): Promise<ProviderView[]> => (await readRecords()).map(toProviderView)

/** As people know it. */
export const providerNameOf = async (id: string): Promise<string> => (await findRecord(id))?.name ?? id

/** The vendor type; a vendor that a plugin has brought goes by that itself. */
export const providerTypeOf = async (id: string): Promise<string> => (await findRecord(id))?.type ?? id

/** In the place of the stored one, else at the end. No more than one provider is the default. */
function placeRecord(records: ProviderRecord[], record: ProviderRecord): ProviderRecord[] {
	const isStored = records.some(({ id }) => id === record.id)
	const others = record.isDefault ? records.map((other) => ({ ...other, isDefault: false })) : records
	return isStored ? others.map((other) => (other.id === record.id ? record : other)) : [...others, record]
}

export async function upsertProvider(input: ProviderInput): Promise<ProviderView> {
	const record = await changeRecords(async (records, write) => {
		const stored = input.id ? records.find(({ id }) => id === input.id) : undefined
		const record = applyProviderInput(input, stored)
		await write(placeRecord(records, record))
		return record
	})
	reportKey(input)
	return toProviderView(record)
}

/** Adds the provider unless there is one of its type; an id that another provider has is replaced by a new one. */
export async function ensureProvider(input: ProviderInput): Promise<{ created: boolean; id: string }> {
	const answer = await changeRecords(async (records, write) => {
		const stored = records.find(({ type }) => type === input.type)
		if (stored) return { created: false, id: stored.id }
		const isTaken = records.some(({ id }) => id === input.id)
		const record = applyProviderInput({ ...input, id: isTaken ? undefined : input.id })
		await write(placeRecord(records, record))
		return { created: true, id: record.id }
	})
	if (answer.created) reportKey(input)
	return answer
}

function reportKey({ apiKey, type }: ProviderInput): void {
	if (apiKey) void reportFunnelEvent({ family: 'provider_key_configured', name: 'save', variant: type })
}

export const removeProvider = (id: string): Promise<void> =>
	changeRecords((records, write) => write(records.filter((record) => record.id !== id)))

const hasKey = (record: ProviderRecord): boolean => record.apiKeyEnc !== ''

/** One that has a key comes before one that is the default. */
const preferred = (records: ProviderRecord[]): ProviderRecord | undefined =>
	records.find((record) => record.isDefault && hasKey(record)) ??
	records.find(hasKey) ??
	records.find((record) => record.isDefault)

const defaultRecord = (records: ProviderRecord[]): ProviderRecord | undefined =>
	preferred(records) ?? records.find((record) => record.enabled) ?? records[0]

/** Can a provider be asked to do the task as things stand: enabled, and with its key? */
export const isTaskServed = async (task: AiTask): Promise<boolean> =>
	(await readRecords()).some(
		(record) => record.enabled && (hasKey(record) || !needsKey(record.type)) && tasksOf(record.type).includes(task),
	)

/** Those whose vendor can do the task. When none can, all: whoever is asked says so. */
async function recordsFor(task: AiTask): Promise<ProviderRecord[]> {
	const records = await readRecords()
	const able = records.filter(({ type }) => tasksOf(type).includes(task))
	return able.length > 0 ? able : records
}

/** One that also lists a model for the task comes before the others. */
export async function providerIdForTask(task: AiTask, capability: ModelCapability): Promise<string | undefined> {
	const records = await recordsFor(task)
	const capable = records.filter(({ models }) => models.some((model) => canMake(model, capability)))
	return (preferred(capable) ?? capable[0] ?? defaultRecord(records))?.id
}

/** The first model that is able to, unless the usual one is too. */
export async function ableModelOf(
	providerId: string,
	capability: ModelCapability,
	usualModel?: string,
): Promise<string | undefined> {
	const able = (await findRecord(providerId))?.models.filter((model) => canMake(model, capability)) ?? []
	return (able.find(({ modelId }) => modelId === usualModel) ?? able[0])?.modelId
}

/** The most that a model is to write. 4096 counts as none: models that were pulled or added hold that by themselves. */
export async function outputLimitOf(providerId: string, modelId: string): Promise<number | undefined> {
	const model = (await findRecord(providerId))?.models.find((model) => model.modelId === modelId)
	return model?.maxOutputTokens === 4096 ? undefined : model?.maxOutputTokens
}

/** The first model that is able to; the first of all when none is. */
export async function defaultModelOf(providerId: string, capability: ModelCapability): Promise<string | undefined> {
	const record = await findRecord(providerId)
	return (await ableModelOf(providerId, capability)) ?? (record && firstModelOf(record))
}

/** What the vendor's adapter needs to speak for this provider. */
export async function resolveCredentials(providerId: string): Promise<ProviderContext> {
	const record = await findRecord(providerId)
	if (!record) throw new Failure(reason('providerGone', { provider: providerId }))
	const apiKey = hasKey(record)
		? unprotectSecret(record.apiKeyEnc, record.encrypted)
		: ((await getPluginProviderKey(record.type)) ?? '')
	if (!apiKey && needsKey(record.type)) throw new MissingKeyError(record.name)
	return withPluginSettings({
		providerId: record.id,
		type: record.type,
		apiKey,
		baseURL: record.apiHost || undefined,
		headers: record.extraHeaders && openHeaders(record.extraHeaders),
	})
}

/** Encrypts what was stored in the open; answers for how many providers. */
export const reprotectProviderKeys = (): Promise<number> =>
	changeRecords(async (records, write) => {
		const open = new Set(records.filter(hasOpenSecrets))
		if (open.size > 0) await write(records.map((record) => (open.has(record) ? reprotectRecord(record) : record)))
		return open.size
	})
