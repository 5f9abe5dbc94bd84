import type { StorageKind } from '#shared'
import type { TextKey } from '../../core/locale'

interface StorageFieldLabels {
	region: TextKey
	regionPlaceholder: TextKey
	bucketPlaceholder: TextKey
	/** `undefined` if the region is enough to find the service. */
	endpoint: { label: TextKey; placeholder: TextKey; note: TextKey } | undefined
	keyId: TextKey
	secret: TextKey
	/**
	 * Whether the form asks if the user has ordered media processing at this service, which costs extra. Without it, the
	 * service makes no thumbnails and no video posters.
	 */
	asksForProcessing: boolean
}

/** What each service calls its settings. */
export const storageFieldLabels: Record<StorageKind, StorageFieldLabels> = {
	tos: {
		region: 'storage.tos.region',
		regionPlaceholder: 'storage.tos.region.placeholder',
		bucketPlaceholder: 'storage.tos.bucket.placeholder',
		endpoint: {
			label: 'storage.tos.endpoint',
			placeholder: 'storage.tos.endpoint.placeholder',
			note: 'storage.tos.endpointNote',
		},
		keyId: 'storage.tos.keyIdLabel',
		secret: 'storage.tos.secretLabel',
		asksForProcessing: false,
	},
	cos: {
		region: 'storage.cos.region',
		regionPlaceholder: 'storage.cos.region.placeholder',
		bucketPlaceholder: 'storage.cos.bucket.placeholder',
		endpoint: undefined,
		keyId: 'storage.cos.keyIdLabel',
		secret: 'storage.cos.secretLabel',
		asksForProcessing: true,
	},
	oss: {
		region: 'storage.oss.region',
		regionPlaceholder: 'storage.oss.region.placeholder',
		bucketPlaceholder: 'storage.oss.bucket.placeholder',
		endpoint: {
			label: 'storage.oss.endpointLabel',
			placeholder: 'storage.oss.endpoint.placeholder',
			note: 'storage.oss.endpointNote',
		},
		keyId: 'storage.oss.keyIdLabel',
		secret: 'storage.oss.secretLabel',
		asksForProcessing: false,
	},
}
