import { useCallback, useState } from 'react'
import { type BucketFile, type BucketFolder, errorText, joinKey, reason, sentenceOf, withDetail } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, useLocale } from '../../core/locale'
import { confirm } from '../../ui'
import { deletionWarning, keyOf } from './deletionWarning'

const MOST_FILES_A_CALL = 200
const MOST_DELETED_A_CALL = 1000

export const inPieces = <Item>(items: readonly Item[], size: number): Item[][] =>
	Array.from({ length: Math.ceil(items.length / size) }, (_, index) => items.slice(index * size, (index + 1) * size))

interface Place {
	configId: string | null
	prefix: string
}

/** The actions on the files of a folder. `problems` holds the errors of the last one. */
export function useBucketActions({ configId, prefix }: Place) {
	const { t, locale } = useLocale()
	const [problems, setProblems] = useState<string[]>([])
	const [busy, setBusy] = useState(false)
	const bucket = { configId: configId ?? undefined }

	const attempt = async <Result>(run: () => Promise<Result>): Promise<Result | undefined> => {
		setProblems([])
		try {
			return await run()
		} catch (error) {
			setProblems([errorText(error)])
			return undefined
		}
	}
	/** Runs a change to the bucket. The toolbar's buttons for such changes are disabled until it has ended. */
	const change = async <Result>(run: () => Promise<Result>): Promise<Result | undefined> => {
		setBusy(true)
		const result = await attempt(run)
		setBusy(false)
		return result
	}

	/**
	 * Asks the user whether an upload may replace files in the folder. Returns the paths of the files that may do so, or
	 * `undefined` if the user refuses.
	 */
	const askToReplace = async (paths: readonly string[]): Promise<string[] | undefined> => {
		const keyAt = (path: string) => joinKey(prefix, path.split(/[\\/]/).at(-1)!)
		const taken = new Set<string>()
		const look = async (key: string) => {
			// If the bucket doesn't answer, the name counts as free. If it is taken after all, the upload fails.
			if (await ipcClient.storage.head.invoke({ ...bucket, key }).catch(() => false)) taken.add(key)
		}
		await Promise.all(paths.map((path) => look(keyAt(path))))
		const title = t('cloudTab.confirm.replace', { count: taken.size })
		const mayUpload = taken.size === 0 || (await confirm({ title, confirmLabel: t('cloudTab.replace'), danger: true }))
		return mayUpload ? paths.filter((path) => taken.has(keyAt(path))) : undefined
	}
	const upload = (paths: readonly string[], refused: string[] = []) =>
		change(async () => {
			const replacing = await askToReplace(paths)
			if (!replacing) return
			for (const piece of inPieces(paths, MOST_FILES_A_CALL)) {
				const request = { ...bucket, prefix, paths: piece, replacing: piece.filter((path) => replacing.includes(path)) }
				const { skipped } = await ipcClient.storage.upload.invoke(request)
				refused.push(...skipped.map(({ message }) => message))
			}
			setProblems(refused)
		})

	return {
		problems,
		busy,
		dismissProblems: useCallback(() => setProblems([]), []),
		async pickAndUpload() {
			const texts = {
				title: t('cloudTab.pick.title'),
				media: t('cloudTab.pick.media'),
				allFiles: t('cloudTab.pick.allFiles'),
			}
			const picked = await attempt(() => ipcClient.storage.pickFiles.invoke(texts))
			if (picked && picked.paths.length > 0) await upload(picked.paths)
		},
		async uploadFiles(files: readonly File[]) {
			const { fileUtils } = globalThis.pageBridge ?? {}
			const paths = await Promise.all(files.map(async (file) => (await fileUtils?.getPathForFile(file)) ?? ''))
			// Files that are dragged from a web page or an archive have no path, so they can't be uploaded.
			const pathless = files.filter((_, index) => paths[index] === '')
			await upload(
				paths.filter((path) => path !== ''),
				pathless.map(({ name }) => sentenceOf(withDetail(reason('uploadNoFile'), name))),
			)
		},
		/** Returns the keys that were deleted. `undefined` if the user cancelled or the request failed. */
		async remove(doomed: readonly (BucketFile | BucketFolder)[]): Promise<string[] | undefined> {
			if (doomed.length === 0) return
			const keys = doomed.map(keyOf)
			const folder = doomed.find((entry) => 'prefix' in entry)
			const title = folder
				? t('cloudTab.confirm.deleteFolder', { name: folder.name })
				: t('cloudTab.confirm.delete', { count: keys.length })
			const message = await deletionWarning(doomed, configId)
			if (!(await confirm({ title, message, confirmLabel: t('canvas.delete'), danger: true }))) return
			return await change(async () => {
				const failed: { key: string; message: string }[] = []
				for (const piece of inPieces(keys, MOST_DELETED_A_CALL)) {
					const request = { ...bucket, keys: piece, recursive: true }
					failed.push(...(await ipcClient.storage.remove.invoke(request)).failed)
				}
				const [first] = failed
				if (first) {
					setProblems([
						t('cloudTab.alert.deleteFailed', { count: failed.length, message: translateReason(first.message, locale) }),
					])
				}
				const left = new Set(failed.map(({ key }) => key))
				return keys.filter((key) => !left.has(key))
			})
		},
		download: (key: string, name: string) =>
			attempt(() => ipcClient.storage.download.invoke({ ...bucket, key, name, title: t('cloudTab.saveTo') })),
	}
}
