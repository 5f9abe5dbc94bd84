import type { StorageKind } from '#shared'
import type { BucketServiceMaker } from './bucketService'
import { makeCosService } from './cosService'
import { makeOssService } from './ossService'
import { makeTosService } from './tosService'

/** Each service loads its package when one of its buckets is first opened. */
export const BUCKET_SERVICES: Record<StorageKind, BucketServiceMaker> = {
	tos: makeTosService,
	cos: makeCosService,
	oss: makeOssService,
}
