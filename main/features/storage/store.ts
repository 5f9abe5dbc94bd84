/*
 * Keeps the user's bucket configurations in a JSON list and opens buckets from them. Reads and
 * changes both pass through `toConfigs`, which fills in missing fields, and changes run inside
 * `changeConfigs`. To open a bucket, `openStorage` picks a configuration, checks it, decrypts its
 * secret into a context and gives that to the service of its kind. The settings windows get only
 * views, which leave out the secret.
 */
import { Failure, normalizeEndpoint, reason, type StorageConfigView, type Why, whyOf, withDetail } from '#shared'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { storageFile } from '../../core/paths'
import { unlockSecrets, unprotectSecret } from '../../core/secrets'
import { createStoragePort } from './createStoragePort'
import { rememberPlaces } from './formerPlaces'
import { notingOpenUploads } from './openUploads'
import { BUCKET_SERVICES } from './services'
import {
	applyStorageConfigInput,
	hasOpenSecret,
	readStorageConfig,
	reprotectConfig,
	type StorageConfig,
	type StorageConfigInput,
	toStorageConfigView,
} from './storageConfig'
import type { StorageContext, StoragePort } from './storagePort'

/**
 * `code` lets callers tell the cases apart without reading the message.
 */
export class StorageConfigError extends Failure {
	override readonly name = 'StorageConfigError'

	constructor(
		readonly code: 'NOT_CONFIGURED' | 'NOT_FOUND' | 'NO_SECRET' | 'INCOMPLETE',
		why: Why,
		options?: ErrorOptions,
	) {
		super(why, options)
	}
}

/**
 * Entries that aren't objects are dropped, so one damaged entry doesn't make the others
 * unreadable.
 */
const toConfigs = (stored: unknown[]): StorageConfig[] =>
	stored.filter((entry) => typeof entry === 'object' && entry !== null).map(readStorageConfig)

/**
 * `change` gets the current configurations and stores new ones by calling `write`. If it doesn't
 * call `write`, nothing is stored.
 */
const changeConfigs = <Result>(
	change: (configs: StorageConfig[], write: (configs: StorageConfig[]) => Promise<void>) => Promise<Result>,
): Promise<Result> =>
	changeJsonList(storageFile, (stored, write) => {
		const before = toConfigs(stored)
		return change(before, async (configs) => {
			// The old places are recorded before the list is overwritten. If that fails, the list
			// stays as it was.
			await rememberPlaces(before)
			await write(configs)
		})
	})

const readConfigs = async (): Promise<StorageConfig[]> => toConfigs(await readJsonList(storageFile))

export const listStorageConfigs = async (): Promise<StorageConfigView[]> =>
	(await readConfigs()).map(toStorageConfigView)

export async function upsertStorageConfig(input: StorageConfigInput): Promise<StorageConfigView> {
	// Encrypting the new secret happens synchronously in `applyStorageConfigInput`, so the
	// keychain has to be unlocked before. Saves without a new secret skip this.
	if (input.secretAccessKey) await unlockSecrets()
	return await changeConfigs(async (configs, write) => {
		// If no stored configuration has the given `id`, a new one is created under it.
		const config = applyStorageConfigInput(
			input,
			configs.find(({ id }) => id === input.id),
		)
		// At most one configuration is the default: marking this one clears the mark of the
		// others.
		const others = config.isDefault ? configs.map((other) => ({ ...other, isDefault: false })) : configs
		const isStored = configs.some(({ id }) => id === config.id)
		await write(isStored ? others.map((other) => (other.id === config.id ? config : other)) : [...others, config])
		return toStorageConfigView(config)
	})
}

export const removeStorageConfig = (id: string): Promise<void> =>
	changeConfigs((configs, write) => write(configs.filter((config) => config.id !== id)))

/** Encrypts the secrets that were stored unencrypted, if that is possible now. Returns how many it has encrypted. */
export const reprotectStorageSecrets = (): Promise<number> =>
	changeConfigs(async (configs, write) => {
		// The set holds the objects themselves, so the lookup below works only on this same
		// `configs` array. Without open secrets, the file isn't written.
		const open = new Set(configs.filter(hasOpenSecret))
		if (open.size > 0) await write(configs.map((config) => (open.has(config) ? reprotectConfig(config) : config)))
		return open.size
	})

const isUsable = ({ enabled, secretEnc }: StorageConfig): boolean => enabled && secretEnc !== ''

/**
 * A usable bucket comes before an unusable one, even if only the latter is marked as default. If
 * none is usable, the marked one is taken, then the first, so that `openStorage` can name what is
 * missing.
 */
const defaultConfig = (configs: StorageConfig[]): StorageConfig | undefined =>
	configs.find((config) => config.isDefault && isUsable(config)) ??
	configs.find(isUsable) ??
	configs.find(({ isDefault }) => isDefault) ??
	configs[0]

export const defaultStorageConfigId = async (): Promise<string | undefined> => defaultConfig(await readConfigs())?.id

/** The bucket for automatic copies. `undefined` if no bucket is switched on and has a secret. */
export async function copyStorageConfigId(): Promise<string | undefined> {
	// The default may be an unusable bucket, so it is checked again here.
	const config = defaultConfig(await readConfigs())
	return config && isUsable(config) ? config.id : undefined
}

export interface OpenStorage {
	adapter: StoragePort
	ctx: StorageContext
}

/**
 * Opens a bucket: the default one if `configId` is missing. Call this for each task, so that changed settings apply.
 * With `formerPlace`, this opens a bucket that the configuration had before, with today's access key.
 */
export async function openStorage(configId?: string, formerPlace?: Partial<StorageConfig>): Promise<OpenStorage> {
	const configs = await readConfigs()
	if (configs.length === 0) throw new StorageConfigError('NOT_CONFIGURED', reason('noStorage'))
	const today = configId === undefined ? defaultConfig(configs) : configs.find(({ id }) => id === configId)
	if (!today) throw new StorageConfigError('NOT_FOUND', reason('storageGone', { id: configId ?? '' }))
	// Fields of `formerPlace` win, even if they are present with the value `undefined`.
	const config = { ...today, ...formerPlace }
	const { name, kind, secretEnc } = config
	if (!secretEnc) throw new StorageConfigError('NO_SECRET', reason('noStorageSecret', { name }))
	if (!config.bucket) throw new StorageConfigError('INCOMPLETE', reason('noBucket', { name }))
	// `contextOf` decrypts synchronously, so unlocking has to come first. Both stay outside the
	// `try`, so that a locked secret isn't reported as an invalid configuration.
	if (config.encrypted) await unlockSecrets({ inBackground: true })
	const ctx = contextOf(config)
	try {
		// The `await` has to be inside the `try`, so that a service that rejects its settings, for
		// example for a missing region, is reported with the name of the bucket.
		return { ctx, adapter: createStoragePort(ctx, notingOpenUploads(await BUCKET_SERVICES[kind](ctx), config.id)) }
	} catch (error) {
		const message = withDetail(reason('storageInvalid', { name }), whyOf(error))
		throw new StorageConfigError('INCOMPLETE', message, { cause: error })
	}
}

function openSecret({ name, secretEnc, encrypted }: StorageConfig): string {
	try {
		return unprotectSecret(secretEnc, encrypted)
	} catch (cause) {
		// The new error names the bucket whose secret can't be read, and keeps the original as its
		// cause.
		throw new Failure(reason('storageSecretLocked', { name }), { cause })
	}
}

function contextOf(config: StorageConfig): StorageContext {
	const { host, secure } = normalizeEndpoint(config.endpoint)
	const { id: configId, kind, accessKeyId, region, bucket, rootPrefix, mediaProcessing } = config
	return {
		configId,
		kind,
		accessKeyId,
		accessKeySecret: openSecret(config),
		region,
		endpoint: host,
		secure,
		bucket,
		cdnBase: config.cdnBase || undefined,
		rootPrefix,
		mediaProcessing,
	}
}
