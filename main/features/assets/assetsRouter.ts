/*
 * Offers the asset operations to pages as IPC procedures. Input is checked by a schema before it
 * reaches a handler, and the work is done in the imported modules.
 */
import { isAbsolute } from 'node:path'
import * as z from 'zod'
import { wrapped } from '../../core/errors'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { ACCEPTED_UPLOAD_MIME_TYPES } from './assetTypes'
import { findMissing } from './findMissing'
import { importImageFromUrl } from './importFromUrl'
import { readInBucket } from './readInBucket'
import { ingestAssetFile, storeUploadedAsset } from './storeAsset'

/**
 * Uploads and ingested files share this list, which comes from the keys of `ASSET_EXT_BY_MIME`; a
 * type added there is accepted here as well.
 */
const mimeType = z.enum(ACCEPTED_UPLOAD_MIME_TYPES, 'unsupported asset mime type')
const name = z.string().optional()

/**
 * `filePath` must be absolute, since a relative one would depend on the working directory of this
 * process. `acceptedMimeTypes` returns a copy, so the shared list can't be changed through it.
 */
export const assetsRouter = {
	upload: validatedProcedure(z.object({ bytes: z.instanceof(Uint8Array), mimeType, name }), storeUploadedAsset),
	ingestPath: validatedProcedure(
		z.object({ filePath: z.string().min(1).refine(isAbsolute, 'filePath must be absolute'), mimeType, name }),
		ingestAssetFile,
	),
	acceptedMimeTypes: invokeProcedure(() => [...ACCEPTED_UPLOAD_MIME_TYPES]),
	findMissing: validatedProcedure(z.object({ urls: z.array(z.string()) }), ({ urls }) => findMissing(urls)),
	readInBucket: validatedProcedure(z.object({ url: z.string() }), ({ url }) => readInBucket(url)),
	importFromUrl: validatedProcedure(z.object({ url: z.string().min(1), name }), (request) =>
		wrapped(() => importImageFromUrl(request)),
	),
}
