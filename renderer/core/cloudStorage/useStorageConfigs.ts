import { useCallback, useEffect, useRef, useState } from 'react'
import { type ConnectionTest, errorText, type StorageConfigView, type StorageKind } from '#shared'
import { ipcClient } from '../ipcClient'

type StorageConfigInput = Parameters<typeof ipcClient.storage.upsertConfig.invoke>[0]
export type StorageConfigPatch = Omit<StorageConfigInput, 'id' | 'kind'>

/** The user's buckets, and what can be done with their configurations. */
export function useStorageConfigs() {
	const [configs, setConfigs] = useState<StorageConfigView[]>([])
	const [loading, setLoading] = useState(true)
	const [error, setError] = useState<string | null>(null)
	const newestLoad = useRef(0)
	/** Settles with the last change that was made. */
	const changes = useRef<Promise<unknown>>(Promise.resolve())

	const reload = useCallback(async () => {
		const load = ++newestLoad.current
		try {
			const stored = await ipcClient.storage.listConfigs.invoke()
			if (load !== newestLoad.current) return
			setConfigs(stored)
			setError(null)
		} catch (failure) {
			if (load === newestLoad.current) setError(errorText(failure))
		} finally {
			setLoading(false)
		}
	}, [])

	useEffect(() => {
		void reload()
		// They may have been changed in another window.
		window.addEventListener('focus', reload)
		return () => window.removeEventListener('focus', reload)
	}, [reload])

	/** In the order in which changes were made. A failure is shown, and nothing is answered. */
	const change = <Answer>(request: () => Promise<Answer>): Promise<Answer | null> => {
		setError(null)
		const run = changes.current.then(async () => {
			try {
				const answer = await request()
				await reload()
				return answer
			} catch (failure) {
				setError(errorText(failure))
				return null
			}
		})
		changes.current = run
		return run
	}

	return {
		configs,
		loading,
		error,
		reload,
		create: (kind: StorageKind, name?: string) =>
			change(() => ipcClient.storage.upsertConfig.invoke({ kind, name, isDefault: configs.length === 0 })),
		update: ({ id, kind }: StorageConfigView, { secretAccessKey, ...patch }: StorageConfigPatch) =>
			change(() =>
				ipcClient.storage.upsertConfig.invoke({ id, kind, ...patch, ...(secretAccessKey && { secretAccessKey }) }),
			),
		remove: (id: string) => change(() => ipcClient.storage.removeConfig.invoke(id)),
		/** With everything that was changed before. */
		async test(id: string): Promise<ConnectionTest> {
			await changes.current
			try {
				return await ipcClient.storage.testConnection.invoke(id)
			} catch (failure) {
				return { ok: false, latencyMs: 0, error: errorText(failure) }
			}
		},
	}
}
