import type { StorageKind } from '#shared'
import type { BucketServiceMaker } from './bucketService'
import { makeCosService } from './cosService'
import { makeOssService } from './ossService'
import { makeTosService } from './tosService'

/** Each loads its package when a bucket of it is first opened. */
export const BUCKET_SERVICES: Record<StorageKind, BucketServiceMaker> = {
	tos: makeTosService,
	cos: makeCosService,
	oss: makeOssService,
}
