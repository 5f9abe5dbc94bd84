import { vendorTypeAt } from '#ai'
import { newUuid, type ProviderModel, type ProviderView } from '#shared'
import { needsReprotect, protectSecret } from '../../core/secrets'
import { migrateModels, withNewModels } from './migrateModels'
import { obstacleOf } from './obstacles'
import {
	headerNames,
	protectHeaders,
	readSecretHeaders,
	reprotectHeaders,
	reprotectSecret,
	type SecretHeaders,
} from './secretHeaders'

/** A provider as it is stored. */
export interface ProviderRecord
	extends Omit<ProviderView, 'extraHeaders' | 'hasKey' | 'obstacle' | 'updatedAt' | 'label' | 'baseURL' | 'model'> {
	extraHeaders?: SecretHeaders
	/** The vendor's models that the user was offered so far. They aren't added again after the user has removed them. */
	offeredModels: string[]
	/** The key, protected by `protectSecret`; empty if there is none. */
	apiKeyEnc: string
	encrypted: boolean
	/** Why the vendor refuses the key. Removed if the key or the address changes, or if the vendor accepts the key. */
	refusal?: string
	createdAt: string
	updatedAt: string
}

type ModelInput = Pick<ProviderModel, 'modelId'> & Partial<ProviderModel>

/** The fields to change in a provider, or to make a new one of. */
export interface ProviderInput
	extends Partial<Omit<ProviderView, 'type' | 'models' | 'hasKey' | 'obstacle' | 'updatedAt'>>,
		Pick<ProviderView, 'type'> {
	models?: ModelInput[]
	/** An empty key keeps the stored one. */
	apiKey?: string
}

/** A provider as files of this release and of earlier ones hold it. */
type StoredProvider = Partial<Omit<ProviderRecord, 'models'>> & {
	models?: (Partial<ProviderModel> & { id?: string })[]
	label?: string
	baseURL?: string
	model?: string
}

const toModel = ({ id, ...model }: Partial<ProviderModel> & { id?: string }): ProviderModel => ({
	...model,
	modelId: model.modelId ?? id ?? '',
	caps: Array.isArray(model.caps) ? model.caps : [],
	enabled: model.enabled !== false,
})

const modelOnly = (modelId: string): ProviderModel => ({ modelId, caps: [], enabled: true })

export function readProviderRecord(stored: StoredProvider): ProviderRecord {
	const { model } = stored
	const now = new Date().toISOString()
	const apiHost = stored.apiHost ?? stored.baseURL
	const type = vendorTypeAt(stored.type ?? '', apiHost)
	const isListed = Array.isArray(stored.models) && stored.models.length > 0
	const listed = isListed ? stored.models!.map(toModel) : model ? [modelOnly(model)] : []
	return withNewModels({
		id: stored.id || newUuid(),
		type,
		name: stored.name ?? stored.label ?? stored.id ?? 'Provider',
		apiHost,
		anthropicApiHost: stored.anthropicApiHost,
		apiVersion: stored.apiVersion,
		extraHeaders: readSecretHeaders(stored.extraHeaders),
		enabled: stored.enabled ?? true,
		isDefault: stored.isDefault ?? false,
		models: migrateModels(listed, { type, baseURL: apiHost }),
		offeredModels: stored.offeredModels ?? [],
		apiKeyEnc: stored.apiKeyEnc ?? '',
		encrypted: stored.encrypted ?? true,
		refusal: stored.refusal,
		createdAt: stored.createdAt ?? now,
		updatedAt: stored.updatedAt ?? now,
	})
}

/** Applies the input to the stored record, or makes a new record of it. */
export function applyProviderInput(input: ProviderInput, stored?: ProviderRecord): ProviderRecord {
	const now = new Date().toISOString()
	const key = input.apiKey ? protectSecret(input.apiKey) : undefined
	const apiHost = input.apiHost ?? input.baseURL ?? stored?.apiHost
	const givenModels = input.models?.map(toModel) ?? (input.model ? [modelOnly(input.model)] : undefined)
	const record = withNewModels({
		id: stored?.id ?? (input.id || newUuid()),
		type: vendorTypeAt(input.type, apiHost),
		name: input.name ?? input.label ?? stored?.name ?? (input.id || 'Provider'),
		apiHost,
		anthropicApiHost: input.anthropicApiHost ?? stored?.anthropicApiHost,
		apiVersion: input.apiVersion ?? stored?.apiVersion,
		extraHeaders: input.extraHeaders ? protectHeaders(input.extraHeaders, stored?.extraHeaders) : stored?.extraHeaders,
		enabled: input.enabled ?? stored?.enabled ?? true,
		isDefault: input.isDefault ?? stored?.isDefault ?? false,
		models: givenModels ?? stored?.models ?? [],
		offeredModels: stored?.offeredModels ?? [],
		apiKeyEnc: key?.blob ?? stored?.apiKeyEnc ?? '',
		encrypted: key?.encrypted ?? stored?.encrypted ?? true,
		refusal: key || apiHost !== stored?.apiHost ? undefined : stored?.refusal,
		createdAt: stored?.createdAt ?? now,
		updatedAt: now,
	})
	// If the caller gives a list of models, the vendor's other models aren't added to it.
	return givenModels ? { ...record, models: givenModels } : record
}

export const firstModelOf = ({ models }: ProviderRecord): string | undefined =>
	(models.find((model) => model.enabled) ?? models[0])?.modelId

export function toProviderView(record: ProviderRecord): ProviderView {
	const {
		apiKeyEnc,
		encrypted: _encrypted,
		refusal: _refusal,
		createdAt: _createdAt,
		offeredModels: _offered,
		extraHeaders,
		...shown
	} = record
	return {
		...shown,
		extraHeaders: extraHeaders && headerNames(extraHeaders),
		hasKey: apiKeyEnc !== '',
		obstacle: obstacleOf(record),
		label: record.name,
		baseURL: record.apiHost,
		model: firstModelOf(record),
	}
}

/** Does the provider have a secret that is stored as plain text and could be encrypted now? */
export const hasPlainTextSecrets = ({ apiKeyEnc, encrypted, extraHeaders = {} }: ProviderRecord): boolean =>
	(apiKeyEnc !== '' && needsReprotect(encrypted)) ||
	Object.values(extraHeaders).some((header) => needsReprotect(header.encrypted))

export function reprotectRecord(record: ProviderRecord): ProviderRecord {
	const key = record.apiKeyEnc ? reprotectSecret({ blob: record.apiKeyEnc, encrypted: record.encrypted }) : undefined
	return {
		...record,
		extraHeaders: record.extraHeaders && reprotectHeaders(record.extraHeaders),
		...(key && { apiKeyEnc: key.blob, encrypted: key.encrypted }),
		updatedAt: new Date().toISOString(),
	}
}
