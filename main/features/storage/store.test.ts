import { readFileSync, rmSync } from 'node:fs'
import { beforeEach, expect, test } from 'vitest'
import { storageFile } from '../../core/paths'
import { setKeychain } from '../../core/secrets'
import {
	copyStorageConfigId,
	defaultStorageConfigId,
	listStorageConfigs,
	openStorage,
	reprotectStorageSecrets,
	upsertStorageConfig,
} from './store'

// `force` lets this pass if the file doesn't exist yet.
beforeEach(() => rmSync(storageFile, { force: true }))

const complete = { bucket: 'films', region: 'cn-beijing', accessKeyId: 'AKIDexample1234', secretAccessKey: 'secret' }

test('a bucket is described step by step; its secret never comes back, and is kept when none is given', async () => {
	const { id, ...first } = await upsertStorageConfig({ kind: 'cos' })
	expect(first).toMatchObject({ name: 'Tencent Cloud COS', bucket: '', enabled: true, hasSecret: false })
	const given = { accessKeyId: 'AKIDexample1234', secretAccessKey: 'secret' }
	await upsertStorageConfig({ id, kind: 'cos', ...given })
	// The empty secret must leave the saved one in place, which `hasSecret` shows below. The other
	// two fields are entered untidily on purpose, to see them normalized.
	await upsertStorageConfig({ id, kind: 'cos', secretAccessKey: '', rootPrefix: '/media//', cdnBase: 'cdn.example' })
	const [view] = await listStorageConfigs()
	expect(view).toMatchObject({
		accessKeyIdMasked: 'AKID****1234',
		hasSecret: true,
		rootPrefix: 'media/',
		cdnBase: 'https://cdn.example',
	})
	// The pattern is case-sensitive, so the field name `hasSecret` doesn't match. `example1` is
	// from the middle of the access key ID, which the mask has to hide.
	expect(JSON.stringify(view)).not.toMatch(/secret"|example1/)
})

test('what keeps a bucket from being opened is told by name', async () => {
	// Turns both outcomes into text, so that a bucket that opens by mistake shows up as `opened`
	// in the comparison.
	const refusal = (id?: string) =>
		openStorage(id).then(
			() => 'opened',
			({ code, message }) => `${code}: ${message}`,
		)
	expect(await refusal()).toMatch('NOT_CONFIGURED: Cloud storage not configured yet.')
	const { id } = await upsertStorageConfig({ kind: 'tos', name: 'Films' })
	expect(await refusal('x')).toBe('NOT_FOUND: Cloud storage config "x" not found.')
	expect(await refusal(id)).toBe('NO_SECRET: Cloud storage "Films" has no secret key configured.')
	await upsertStorageConfig({ id, kind: 'tos', secretAccessKey: 's', accessKeyId: 'a' })
	// The steps follow the order of the checks in `openStorage`: first the secret, then the
	// bucket, and last the region, which the service itself asks for.
	expect(await refusal(id)).toBe('INCOMPLETE: Cloud storage "Films" has no bucket configured.')
	await upsertStorageConfig({ id, kind: 'tos', bucket: 'films' })
	expect(await refusal(id)).toBe('INCOMPLETE: Cloud storage "Films" has invalid config: no region is given')
	// The region now comes from the host. The bucket opens although it is switched off, because
	// `openStorage` falls back to the first configuration if none is usable.
	await upsertStorageConfig({ id, kind: 'tos', endpoint: ' HTTP://tos-cn-beijing.volces.com:80/ ', enabled: false })
	const { ctx } = await openStorage()
	expect(ctx).toMatchObject({ endpoint: 'tos-cn-beijing.volces.com:80', secure: false })
})

test('the default is one that can be used, if there is any; a bucket that is switched off gets no copies', async () => {
	const off = await upsertStorageConfig({ kind: 'tos', ...complete, isDefault: true, enabled: false })
	expect([await defaultStorageConfigId(), await copyStorageConfigId()]).toEqual([off.id, undefined])
	const on = await upsertStorageConfig({ kind: 'oss', ...complete })
	// The new bucket isn't marked as default, but it wins because the marked one is switched off.
	expect([await defaultStorageConfigId(), await copyStorageConfigId()]).toEqual([on.id, on.id])
	const chosen = await upsertStorageConfig({ kind: 'cos', ...complete, isDefault: true })
	expect(await defaultStorageConfigId()).toBe(chosen.id)
	// Saving `chosen` as the default has taken the mark from the first bucket.
	expect((await listStorageConfigs()).map(({ isDefault }) => isDefault)).toEqual([false, false, true])
})

test('a secret that was stored in the open is encrypted once there is a keychain', async () => {
	await upsertStorageConfig({ kind: 'tos', ...complete })
	const stored = () => JSON.parse(readFileSync(storageFile, 'utf8'))[0]
	expect(stored()).toMatchObject({ encrypted: false })
	// Reversing twice restores the bytes, so one function serves both directions. `Buffer.from`
	// copies them, so the input isn't changed.
	const turn = (bytes: Uint8Array) => Buffer.from(bytes).reverse()
	setKeychain({
		unlock: async () => {},
		isAvailable: () => true,
		backend: () => 'test',
		encrypt: (text) => turn(Buffer.from(text)),
		decrypt: (bytes) => turn(bytes).toString(),
	})
	// The calls run one after the other, and the second finds nothing left to encrypt.
	expect([await reprotectStorageSecrets(), await reprotectStorageSecrets()]).toEqual([1, 0])
	expect(Buffer.from(stored().secretEnc, 'base64').toString()).toBe('terces')
	expect((await openStorage()).ctx.accessKeySecret).toBe('secret')
	// The stored secret is still encrypted, so without the keychain it can't be read.
	setKeychain(undefined)
	await expect(openStorage()).rejects.toThrow(/^The secret key of ".+" lies in the system's keychain/)
})
