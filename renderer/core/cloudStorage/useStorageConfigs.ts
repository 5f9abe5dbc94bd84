import { useRef, useState } from 'react'
import { type ConnectionTest, errorText, type StorageConfigView, type StorageKind } from '#shared'
import { queryOf, useAnswer } from '../answers'
import { ipcClient } from '../ipcClient'

type StorageConfigInput = Parameters<typeof ipcClient.storage.upsertConfig.invoke>[0]
export type StorageConfigPatch = Omit<StorageConfigInput, 'id' | 'kind'>

const NONE: StorageConfigView[] = []

/** The user's buckets, and what can be done with their configurations. */
export function useStorageConfigs() {
	const { data: configs = NONE, isFetched, error } = useAnswer(queryOf(ipcClient.storage.listConfigs))
	const [failure, setFailure] = useState<string>()
	/** Settles when the last change has ended. The next one waits for that. */
	const changes = useRef<Promise<unknown>>(Promise.resolve())

	/** Runs `request` after the changes before it. If it fails, the error is shown and the answer is `null`. */
	const change = <Answer>(request: () => Promise<Answer>): Promise<Answer | null> => {
		setFailure(undefined)
		const run = changes.current.then(request).catch((refusal) => {
			setFailure(errorText(refusal))
			return null
		})
		changes.current = run
		return run
	}

	return {
		configs,
		loading: !isFetched,
		error: failure ?? (error && errorText(error)),
		create: (kind: StorageKind, name?: string) =>
			change(() => ipcClient.storage.upsertConfig.invoke({ kind, name, isDefault: configs.length === 0 })),
		update: ({ id, kind }: StorageConfigView, { secretAccessKey, ...patch }: StorageConfigPatch) =>
			change(() =>
				ipcClient.storage.upsertConfig.invoke({ id, kind, ...patch, ...(secretAccessKey && { secretAccessKey }) }),
			),
		remove: (id: string) => change(() => ipcClient.storage.removeConfig.invoke(id)),
		/** Waits for the changes made before, so that the test uses them. */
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
