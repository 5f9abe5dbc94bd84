/*
 * Checks the requests about cloud storage that arrive over IPC and passes them to the functions
 * that do the work. The schemas at the top are shared by several procedures, and `inBucket` adds
 * the optional choice of a bucket. Input that breaks a schema doesn't reach the handler, so the
 * limits on lengths, counts and keys are kept here. Changes to the configurations are also passed
 * through `notifyStorageChanged`.
 */
import * as z from 'zod'
import { isSafeKey, STORAGE_KINDS } from '#shared'
import { wrapped } from '../../core/errors'
import { invokeProcedure, subscriptionProcedure, validatedProcedure } from '../../ipc/procedures'
import { notifyStorageChanged } from '../../ipc/push'
import {
	createBucketFolder,
	headBucketObject,
	listBucket,
	removeBucketObjects,
	searchBucket,
	signObjectUrl,
	signObjectUrls,
} from './browseBucket'
import { downloadBucketObject, pickUploadFiles } from './bucketDialogs'
import { listLocalAssets, uploadLocalAssets } from './localAssets'
import { nodesShowing } from './nodesShowing'
import { rememberPickedRoots } from './pickedRoots'
import { renewUrls } from './renewUrls'
import { SIGNED_URL_TTL_SEC } from './storagePort'
import { listStorageConfigs, openStorage, removeStorageConfig, upsertStorageConfig } from './store'
import { cancelTransfer, enqueueUploads, transferEvents } from './uploads'

const textUpTo = (length: number) => z.string().max(length).optional()

/**
 * Only `kind` is required, since a bucket may be described over several saves. Empty texts pass,
 * except for `name`; an empty `secretAccessKey` means that the stored secret stays.
 */
const storageConfigInput = z.object({
	id: z.string().optional(),
	kind: z.enum(STORAGE_KINDS),
	name: z.string().min(1).max(60).optional(),
	region: textUpTo(64),
	endpoint: textUpTo(255),
	bucket: textUpTo(128),
	cdnBase: textUpTo(255),
	rootPrefix: textUpTo(512),
	mediaProcessing: z.boolean().optional(),
	enabled: z.boolean().optional(),
	isDefault: z.boolean().optional(),
	accessKeyId: textUpTo(255),
	secretAccessKey: textUpTo(512),
})

const key = z.string().refine(isSafeKey, 'Invalid object key')
/**
 * The empty prefix stands for the root folder. `clips/` passes but `clips` doesn't, because as a
 * plain prefix it would also match keys in `clips-old/`.
 */
const prefix = z
	.string()
	.refine(
		(text) => text === '' || (text.endsWith('/') && isSafeKey(text)),
		'Prefix must end with / and must not contain ..',
	)
	.default('')
const cursor = z.string().nullish()
/**
 * An empty list passes here. `upload` requires at least one entry in `paths`, but `replacing` may
 * be empty.
 */
const paths = z.array(z.string().min(1).max(4096)).max(200)
/**
 * In seconds. Longer times are refused, not shortened.
 */
const expiresIn = z.int().positive().max(SIGNED_URL_TTL_SEC).optional()

/** The schema of a request about one bucket: the default one if `configId` is missing. */
const inBucket = <Shape extends z.ZodRawShape>(shape: Shape) => z.object({ configId: z.string().optional(), ...shape })

/**
 * These texts only label the dialog, so malformed ones become `undefined` instead of keeping the
 * user from picking files.
 */
const dialogTexts = z
	.object({ title: z.string().optional(), media: z.string().optional(), allFiles: z.string().optional() })
	.nullish()
	.catch(undefined)

/**
 * Handlers run inside `wrapped`, except for `listConfigs`, `cancelTransfer`, `listLocalAssets` and
 * `transfers`. In `renewUrls`, a bad `key` is dropped and its file stays in the request, whereas a
 * bad `url` refuses the whole request.
 */
export const storageRouter = {
	listConfigs: invokeProcedure(listStorageConfigs),
	upsertConfig: validatedProcedure(storageConfigInput, (input) =>
		wrapped(() => notifyStorageChanged(upsertStorageConfig(input))),
	),
	removeConfig: validatedProcedure(z.string(), (id) =>
		wrapped(async () => {
			// This is awaited first, so that a removal that fails doesn't return `success`.
			await notifyStorageChanged(removeStorageConfig(id))
			return { success: true }
		}),
	),
	testConnection: validatedProcedure(z.string(), (id) => wrapped(async () => (await openStorage(id)).adapter.ping())),

	list: validatedProcedure(inBucket({ prefix, cursor, limit: z.int().positive().max(200).default(60) }), (request) =>
		wrapped(() => listBucket(request)),
	),
	search: validatedProcedure(inBucket({ prefix, query: z.string().min(1).max(200), cursor }), (request) =>
		wrapped(() => searchBucket(request)),
	),
	signGet: validatedProcedure(
		inBucket({ key, expiresIn, attachmentName: textUpTo(255), bypassCdn: z.boolean().optional() }),
		(request) => wrapped(() => signObjectUrl(request)),
	),
	signGetMany: validatedProcedure(inBucket({ keys: z.array(key).min(1).max(200), expiresIn }), (request) =>
		wrapped(() => signObjectUrls(request)),
	),
	renewUrls: validatedProcedure(
		z
			.array(
				inBucket({ url: z.url({ protocol: /^https?$/ }), key: key.optional().catch(undefined), endsSoon: z.boolean() }),
			)
			.max(200),
		(files) => wrapped(() => renewUrls(files)),
	),
	head: validatedProcedure(inBucket({ key }), (request) => wrapped(() => headBucketObject(request))),
	nodesShowing: validatedProcedure(inBucket({}), ({ configId }) => wrapped(() => nodesShowing(configId))),
	createFolder: validatedProcedure(inBucket({ prefix, name: z.string().min(1).max(100) }), (request) =>
		wrapped(() => createBucketFolder(request)),
	),
	remove: validatedProcedure(
		inBucket({ keys: z.array(key).min(1).max(1000), recursive: z.boolean().default(false) }),
		(request) => wrapped(() => removeBucketObjects(request)),
	),

	pickFiles: validatedProcedure(dialogTexts, (texts, { senderId }) =>
		wrapped(async () => {
			// `texts` may be null or undefined, in which case the dialog gets an empty object.
			const picked = await pickUploadFiles(texts ?? {})
			// Trusted plugins may read and write in the folders of the files that the user has picked last.
			rememberPickedRoots(senderId, picked.paths)
			return picked
		}),
	),
	download: validatedProcedure(inBucket({ key, name: textUpTo(255), title: z.string().optional() }), (request) =>
		wrapped(() => downloadBucketObject(request)),
	),
	upload: validatedProcedure(
		// `replacing` has the paths of the files that may replace others in the bucket. Without it, all may.
		inBucket({ prefix, paths: paths.min(1), replacing: paths.optional(), waits: z.boolean().optional() }),
		({ paths, replacing = paths, ...request }) =>
			wrapped(() => {
				// With the paths `a.png` and `b.png` and only `a.png` in `replacing`, `a.png` may
				// replace a file and `b.png` must be new. An empty `replacing` makes every file
				// new; a missing one defaults to `paths`, so none has to be.
				const items = paths.map((localPath) => ({ localPath, mustBeNew: !replacing.includes(localPath) }))
				return enqueueUploads({ ...request, items })
			}),
	),
	uploadLocalAssets: validatedProcedure(
		inBucket({ prefix, names: z.array(z.string().min(1).max(255)).max(500).optional() }),
		(request) => wrapped(() => uploadLocalAssets(request)),
	),
	cancelTransfer: validatedProcedure(z.string(), cancelTransfer),
	listLocalAssets: invokeProcedure(listLocalAssets),
	transfers: subscriptionProcedure(transferEvents),
}
