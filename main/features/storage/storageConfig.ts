import { definedOnly, newUuid, normalizeRootPrefix, type StorageConfigView, type StorageKind } from '#shared'
import { needsReprotect, protectSecret, unprotectSecret } from '../../core/secrets'

/** A bucket of the user's own, as it is stored. */
export interface StorageConfig extends Omit<StorageConfigView, 'accessKeyIdMasked' | 'hasSecret'> {
	accessKeyId: string
	/** The protected secret; empty without one. */
	secretEnc: string
	encrypted: boolean
	createdAt: string
}

/** The input that creates or changes a configuration. Missing fields keep their stored values. */
export interface StorageConfigInput
	extends Partial<Omit<StorageConfig, 'kind' | 'secretEnc' | 'encrypted' | 'createdAt' | 'updatedAt'>>,
		Pick<StorageConfig, 'kind'> {
	/** If empty or missing, the stored secret is kept. */
	secretAccessKey?: string
}

const STORAGE_KIND_LABELS: Record<StorageKind, string> = {
	tos: 'Volcengine TOS',
	cos: 'Tencent Cloud COS',
	oss: 'Alibaba Cloud OSS',
}

export function readStorageConfig(stored: Partial<StorageConfig>): StorageConfig {
	const now = new Date().toISOString()
	const kind = stored.kind ?? 'tos'
	return {
		id: stored.id || newUuid(),
		kind,
		name: stored.name ?? STORAGE_KIND_LABELS[kind] ?? 'Cloud storage',
		region: stored.region ?? '',
		endpoint: stored.endpoint ?? '',
		bucket: stored.bucket ?? '',
		cdnBase: normalizeCdnBase(stored.cdnBase),
		rootPrefix: normalizeRootPrefix(stored.rootPrefix),
		mediaProcessing: stored.mediaProcessing ?? false,
		accessKeyId: stored.accessKeyId ?? '',
		secretEnc: stored.secretEnc ?? '',
		encrypted: stored.encrypted ?? true,
		enabled: stored.enabled ?? true,
		isDefault: stored.isDefault ?? false,
		createdAt: stored.createdAt ?? now,
		updatedAt: stored.updatedAt ?? now,
	}
}

/** Adds the protocol if it is missing, because the settings ask for a host. */
const normalizeCdnBase = (base?: string): string | undefined =>
	base && (/^https?:\/\//i.test(base) ? base : `https://${base}`).replace(/\/+$/, '')

/** Applies the input to the stored configuration, or creates a new one if there is none. */
export function applyStorageConfigInput(
	{ secretAccessKey, ...input }: StorageConfigInput,
	stored?: StorageConfig,
): StorageConfig {
	const secret = secretAccessKey ? protectSecret(secretAccessKey) : undefined
	return readStorageConfig({
		...stored,
		...definedOnly(input),
		...(secret && { secretEnc: secret.blob, encrypted: secret.encrypted }),
		updatedAt: new Date().toISOString(),
	})
}

export function toStorageConfigView(config: StorageConfig): StorageConfigView {
	const { accessKeyId, secretEnc, encrypted: _encrypted, createdAt: _createdAt, ...shown } = config
	return { ...shown, accessKeyIdMasked: maskAccessKeyId(accessKeyId), hasSecret: secretEnc !== '' }
}

const maskAccessKeyId = (id: string): string =>
	id.length <= 8 ? '*'.repeat(id.length) : `${id.slice(0, 4)}****${id.slice(-4)}`

export const hasOpenSecret = ({ secretEnc, encrypted }: StorageConfig): boolean =>
	secretEnc !== '' && needsReprotect(encrypted)

export function reprotectConfig(config: StorageConfig): StorageConfig {
	const { blob, encrypted } = protectSecret(unprotectSecret(config.secretEnc, config.encrypted))
	return { ...config, secretEnc: blob, encrypted }
}
