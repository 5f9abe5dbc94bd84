import * as z from 'zod'
import { STORAGE_KINDS } from '#shared'
import { wrapped } from '../../core/errors'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { listStorageConfigs, openStorage, removeStorageConfig, upsertStorageConfig } from './store'

const textUpTo = (length: number) => z.string().max(length).optional()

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

export const storageRouter = {
	listConfigs: invokeProcedure(listStorageConfigs),
	upsertConfig: validatedProcedure(storageConfigInput, (input) => wrapped(() => upsertStorageConfig(input))),
	removeConfig: validatedProcedure(z.string(), (id) =>
		wrapped(async () => {
			await removeStorageConfig(id)
			return { success: true }
		}),
	),
	testConnection: validatedProcedure(z.string(), (id) => wrapped(async () => (await openStorage(id)).adapter.ping())),
}
