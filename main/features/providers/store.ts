import { isDeepStrictEqual } from 'node:util'
import { ownRecordOf, type ProviderContext, tasksOf } from '#ai'
import {
	type AiTask,
	CAPABILITY_BY_TASK,
	canMake,
	Failure,
	type ModelCapability,
	type ProviderModel,
	type ProviderView,
	reason,
} from '#shared'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { providersFile } from '../../core/paths'
import { unlockSecrets, unprotectSecret } from '../../core/secrets'
import { notifyProvidersChanged } from '../../ipc/push'
import { reportFunnelEvent } from '../telemetry/reportFunnel'
import { findPluginVendor, withPluginSettings } from './contributedVendors'
import { hasKey, lacksKey, obstacleOf } from './obstacles'
import { getPluginProviderKey, pluginProviderKeyPresence } from './pluginKeys'
import {
	applyProviderInput,
	firstModelOf,
	hasPlainTextSecrets,
	type ProviderInput,
	type ProviderRecord,
	readProviderRecord,
	reprotectRecord,
	toProviderView,
} from './providerRecord'
import { openHeaders } from './secretHeaders'
import { isSignedInAt } from './sessions/accounts'
import { getSessionProvider } from './sessions/registry'
import { isSigningInAt } from './sessions/signIns'

export type { ProviderInput } from './providerRecord'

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
	// Stores the ids that `toRecords` has just added, so that the next read finds the same ones.
	return changeRecords(async (records, write) => {
		await write(records)
		return records
	})
}

const findRecord = async (id: string): Promise<ProviderRecord | undefined> =>
	(await readRecords()).find((record) => record.id === id)

export const listProviders = async (): Promise<ProviderView[]> => (await readRecords()).map(toProviderView)

/** The provider's name as the user knows it. An id that isn't stored is returned itself. */
export const providerNameOf = async (id: string): Promise<string> => (await findRecord(id))?.name ?? id

/** The provider's vendor type. An id that isn't stored is returned itself, because it may be a plugin's vendor type. */
export const providerTypeOf = async (id: string): Promise<string> => (await findRecord(id))?.type ?? id

/** Replaces the record of the same id, or adds a new one. If it is the default, the other providers no longer are. */
function placeRecord(records: ProviderRecord[], record: ProviderRecord): ProviderRecord[] {
	const isStored = records.some(({ id }) => id === record.id)
	const others = record.isDefault ? records.map((other) => ({ ...other, isDefault: false })) : records
	return isStored ? others.map((other) => (other.id === record.id ? record : other)) : [...others, record]
}

export async function upsertProvider(input: ProviderInput): Promise<ProviderView> {
	if (input.apiKey) await unlockSecrets()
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
	if (input.apiKey) await unlockSecrets()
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

/** Returns whether the models have changed. A provider that was removed meanwhile isn't stored again. */
export const changeModels = (id: string, change: (models: ProviderModel[]) => ProviderModel[]): Promise<boolean> =>
	changeRecords(async (records, write) => {
		const stored = records.find((record) => record.id === id)
		const models = stored && change(stored.models)
		if (!models || isDeepStrictEqual(models, stored.models)) return false
		await write(placeRecord(records, applyProviderInput({ type: stored.type, models }, stored)))
		return true
	})

export const removeProvider = (id: string): Promise<void> =>
	changeRecords((records, write) => write(records.filter((record) => record.id !== id)))

/** Stores why the vendor refuses the key; `undefined` if the key works. Never fails, so that no order fails with it. */
export async function noteRefusal(providerId: string, refusal: string | undefined): Promise<void> {
	const noted = (record: ProviderRecord) => (record.id === providerId ? { ...record, refusal } : record)
	try {
		const known = await findRecord(providerId)
		if (!known || known.refusal === refusal) return
		await notifyProvidersChanged(changeRecords((records, write) => write(records.map(noted))))
	} catch (error) {
		console.error('[providers] what a vendor says of its key could not be stored:', error)
	}
}

/**
 * The providers of web sites that have no account that is signed in and switched on. One where a sign-in is under way
 * is left out, because orders wait for that sign-in.
 */
async function withoutAccount(records: ProviderRecord[]): Promise<Set<ProviderRecord>> {
	const ofSites = records.filter(({ type }) => getSessionProvider(type))
	const isReady = await Promise.all(ofSites.map(async ({ id }) => isSigningInAt(id) || (await isSignedInAt(id))))
	return new Set(ofSites.filter((_, index) => !isReady[index]))
}

async function isDoneBySome(task: AiTask, canBeAsked: (record: ProviderRecord) => boolean): Promise<boolean> {
	const able = (await readRecords()).filter((record) => record.enabled && tasksOf(record.type).includes(task))
	const signedOut = await withoutAccount(able)
	return able.some((record) => canBeAsked(record) && !signedOut.has(record))
}

/** Is there an enabled provider for the task? One without its key or account doesn't count. */
export const isTaskServed = (task: AiTask): Promise<boolean> => isDoneBySome(task, (record) => !lacksKey(record))

/**
 * Whether the provider can be asked. The default provider counts even if its key is refused or locked, because the user
 * has chosen whose account pays. No other provider may take its place unasked.
 */
const canBeAsked = (record: ProviderRecord): boolean => !obstacleOf(record) || (record.isDefault && hasKey(record))

/** As `isTaskServed`, but a provider for which `canBeAsked` is false doesn't count. */
export const isTaskReady = (task: AiTask): Promise<boolean> => isDoneBySome(task, canBeAsked)

/**
 * The provider's name if it is switched off. `idOrType` may also be the type of a plugin's vendor. That vendor is off
 * if the user has switched off a provider of this type.
 */
export async function nameIfOff(idOrType: string): Promise<string | undefined> {
	const records = await readRecords()
	const off = records.filter(({ enabled }) => !enabled)
	const isStored = records.some(({ id }) => id === idOrType)
	return off.find(({ id, type }) => (isStored ? id : type) === idOrType)?.name
}

/** The ids of the providers that are switched off. They get no new orders, but finish those that they have taken. */
export const switchedOffIds = async (): Promise<ReadonlySet<string>> =>
	new Set((await readRecords()).flatMap(({ id, enabled }) => (enabled ? [] : [id])))

/** Whether the vendor at the provider's address has a usual model for this. */
const hasUsualModel = ({ type, apiHost }: ProviderRecord, capability: ModelCapability): boolean =>
	ownRecordOf({ type, baseURL: apiHost })?.defaults[capability] !== undefined

/**
 * Whether the provider has a model for the task. Its vendor type can't tell, because many services use a vendor's API
 * but only write texts. A provider without a model list counts as able.
 */
function hasModelFor(record: ProviderRecord, task: AiTask): boolean {
	const capability = CAPABILITY_BY_TASK[task]
	const isListed = record.models.length === 0 || record.models.some((model) => canMake(model, capability))
	return isListed || hasUsualModel(record, capability)
}

/** The name of a switched-off provider that could do the task. `undefined` if an enabled provider can do it. */
export async function switchedOffFor(task: AiTask): Promise<string | undefined> {
	const records = await readRecords()
	const able = records.filter((record) => tasksOf(record.type).includes(task) && hasModelFor(record, task))
	return able.some(({ enabled }) => enabled) ? undefined : able.find((record) => !lacksKey(record))?.name
}

/** The type of a plugin's vendor that can do the task, unless the user has switched that vendor off. */
export async function pluginVendorFor(task: AiTask): Promise<string | undefined> {
	const off = (await readRecords()).flatMap(({ type, enabled }) => (enabled ? [] : [type]))
	return await findPluginVendor(task, off)
}

/** The enabled providers whose vendor can do the task. If there are none, all enabled ones, so the error names one. */
async function recordsFor(task: AiTask): Promise<ProviderRecord[]> {
	const records = (await readRecords()).filter(({ enabled }) => enabled)
	const able = records.filter(({ type }) => tasksOf(type).includes(task))
	return able.length > 0 ? able : records
}

/**
 * Whether the provider lists a model with this capability. If the default provider has no list, its vendor's usual
 * model counts. Other providers need a list, because the user may have added them only for texts.
 */
const hasListedOrUsualModel = (record: ProviderRecord, capability: ModelCapability): boolean =>
	record.models.length > 0
		? record.models.some((model) => canMake(model, capability))
		: record.isDefault && hasUsualModel(record, capability)

/**
 * The best provider for the task. One that can be asked now goes first, above all if it also has a model for the task.
 * `merits` holds all criteria, the most important one first.
 */
export async function providerIdForTask(task: AiTask, capability: ModelCapability): Promise<string | undefined> {
	const records = await recordsFor(task)
	const signedOut = await withoutAccount(records)
	const isReady = (record: ProviderRecord) => canBeAsked(record) && !signedOut.has(record)
	const rankOf = (record: ProviderRecord): string => {
		const isCapable = hasListedOrUsualModel(record, capability)
		const merits = [isReady(record) && isCapable, isReady(record), canBeAsked(record), isCapable, hasKey(record)]
		return [...merits, record.isDefault].map(Number).join('')
	}
	const ranked = records.map((record) => ({ record, rank: rankOf(record) }))
	const [best, ...others] = ranked.toSorted((a, b) => Number(b.rank) - Number(a.rank)).map(({ record }) => record)
	if (!best || hasModelFor(best, task)) return best?.id
	// `best` lists models, but none for this task. A provider without a list may take its place. One that only lists
	// models for other tasks may not, because the user may have added it just for those.
	const able = others.find(
		(record) => isReady(record) && record.models.length === 0 && hasUsualModel(record, capability),
	)
	return (able ?? best).id
}

/** The ids of the provider's models for which `canMake` is true, in the order of its list. */
export async function ableModelsOf(providerId: string, capability: ModelCapability): Promise<string[]> {
	const models = (await findRecord(providerId))?.models ?? []
	return models.filter((model) => canMake(model, capability)).map(({ modelId }) => modelId)
}

/** The first model of `ableModelsOf`, or `usualModel` if that is one of them. */
export async function ableModelOf(
	providerId: string,
	capability: ModelCapability,
	usualModel?: string,
): Promise<string | undefined> {
	const able = await ableModelsOf(providerId, capability)
	return able.find((modelId) => modelId === usualModel) ?? able[0]
}

/** The most tokens that the model may write. 4096 counts as no limit, because the settings give it to new models. */
export async function outputLimitOf(providerId: string, modelId: string): Promise<number | undefined> {
	const model = (await findRecord(providerId))?.models.find((model) => model.modelId === modelId)
	return model?.maxOutputTokens === 4096 ? undefined : model?.maxOutputTokens
}

/** The first model of `ableModelsOf`. If there is none, the one of `firstModelOf`. */
export async function defaultModelOf(providerId: string, capability: ModelCapability): Promise<string | undefined> {
	const record = await findRecord(providerId)
	return (await ableModelOf(providerId, capability)) ?? (record && firstModelOf(record))
}

async function recordToAsk(providerId: string): Promise<ProviderRecord> {
	const record = await findRecord(providerId)
	if (!record) throw new Failure(reason('providerGone', { provider: providerId }))
	const isMissing = lacksKey(record) && !Object.hasOwn(await pluginProviderKeyPresence(), record.type)
	if (isMissing) throw new MissingKeyError(record.name)
	return record
}

/** The vendor type and the address for this provider's orders. Throws if the provider was deleted or lacks its key. */
export async function addressOf(providerId: string): Promise<Pick<ProviderContext, 'type' | 'baseURL'>> {
	const { type, apiHost } = await recordToAsk(providerId)
	return { type, baseURL: apiHost || undefined }
}

/** What the vendor's adapter needs to send this provider's requests. The system may ask for the keychain's password. */
export async function resolveCredentials(providerId: string): Promise<ProviderContext> {
	const record = await recordToAsk(providerId)
	return withPluginSettings({
		providerId: record.id,
		type: record.type,
		baseURL: record.apiHost || undefined,
		...(await openSecrets(record)),
	})
}

async function openSecrets(record: ProviderRecord): Promise<Pick<ProviderContext, 'apiKey' | 'headers'>> {
	const { name, apiKeyEnc, encrypted, extraHeaders } = record
	const secrets = [{ encrypted: encrypted && hasKey(record) }, ...Object.values(extraHeaders ?? {})]
	if (secrets.some((secret) => secret.encrypted)) await unlockSecrets()
	try {
		const ownKey = hasKey(record) ? unprotectSecret(apiKeyEnc, encrypted) : undefined
		const apiKey = ownKey ?? (await getPluginProviderKey(record.type)) ?? ''
		return { apiKey, headers: extraHeaders && openHeaders(extraHeaders) }
	} catch (cause) {
		throw new Failure(reason('keyLocked', { provider: name }), { cause })
	}
}

/** Encrypts secrets that were stored as plain text, if that is possible now. Returns how many providers it changed. */
export const reprotectProviderKeys = (): Promise<number> =>
	changeRecords(async (records, write) => {
		const open = new Set(records.filter(hasPlainTextSecrets))
		if (open.size > 0) await write(records.map((record) => (open.has(record) ? reprotectRecord(record) : record)))
		return open.size
	})
