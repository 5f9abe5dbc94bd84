import { useEffect } from 'react'
import { create } from 'zustand'
import { errorText } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { onPush } from '../../core/pageBridge'
import type { ModelEntry, ProviderEntry } from '../catalog'
import { mergeProviderList, toUpsertPayload } from './mergeProviders'

interface ProviderList {
	/** Empty until the stored providers are known, because a change made earlier would overwrite them. */
	providers: ProviderEntry[]
	storedIds: ReadonlySet<string>
	/** Why a change couldn't be stored, or the providers couldn't be read. The next change clears this. */
	error: string
}

const UNKNOWN: ProviderList = { providers: [], storedIds: new Set(), error: '' }
const useProviderList = create<ProviderList>(() => UNKNOWN)

export type ProviderPatch = Partial<Omit<ProviderEntry, 'id' | 'hasKey'>>

/** Resolves when all changes sent so far are stored or have failed. Each new change replaces this promise. */
let changes: Promise<unknown> = Promise.resolve()

/** The providers, kept up to date while a panel shows them. */
export function useProviders(): ProviderList {
	useEffect(() => {
		void loadProviders()
		const stop = onPush('providers:changed', () => void loadProviders())
		return () => {
			stop()
			useProviderList.setState(UNKNOWN)
		}
	}, [])
	return useProviderList()
}

async function loadProviders(): Promise<void> {
	const before = changes
	await before
	try {
		const { list, tasks } = ipcClient.providers
		const contributions = ipcClient.plugins.listProviderContributions
		const [stored, tasksByVendor, ofPlugins] = await Promise.all([
			list.invoke(),
			tasks.invoke(),
			contributions.invoke(),
		])
		// A change made meanwhile is newer than this list. The list is loaded again after that change.
		if (changes !== before) return
		const providers = mergeProviderList(stored, tasksByVendor, ofPlugins)
		useProviderList.setState({ providers, storedIds: new Set(stored.map(({ id }) => id)) })
	} catch (error) {
		useProviderList.setState({ error: errorText(error) })
	}
}

function send<Answer>(request: Promise<Answer>): Promise<Answer> {
	changes = Promise.allSettled([changes, request])
	return request
}

/** Shows the change at once and stores it. Throws if it can't be stored. */
export async function saveProvider(provider: ProviderEntry, patch: ProviderPatch = {}): Promise<void> {
	const { apiKey = '', ...shown } = patch
	const changed = { ...provider, ...shown, hasKey: provider.hasKey || apiKey !== '' }
	useProviderList.setState(({ providers, storedIds }) => ({
		error: '',
		providers: placeProvider(providers, changed),
		storedIds: new Set([...storedIds, changed.id]),
	}))
	await sendOrShowAgain(ipcClient.providers.upsert.invoke(toUpsertPayload(changed, apiKey)))
}

function placeProvider(providers: ProviderEntry[], changed: ProviderEntry): ProviderEntry[] {
	if (!providers.some(({ id }) => id === changed.id)) return [...providers, changed]
	return providers.map((other) => {
		if (other.id === changed.id) return changed
		return changed.isDefault && other.isDefault ? { ...other, isDefault: false } : other
	})
}

/** Sends a change. If that fails, the stored providers are loaded again, so that the change is no longer shown. */
async function sendOrShowAgain(request: Promise<unknown>): Promise<void> {
	try {
		await send(request)
	} catch (error) {
		useProviderList.setState({ error: errorText(error) })
		void loadProviders()
		throw error
	}
}

/** Changes the newest copy of the provider, because the one on screen may be older. The panel shows a failure. */
export function changeProvider(id: string, change: (newest: ProviderEntry) => ProviderPatch): void {
	const newest = findProvider(id)
	if (newest) saveProvider(newest, change(newest)).catch(() => {})
}

/** Stores nothing if `change` returns the same list. */
export function changeModels(providerId: string, change: (models: ModelEntry[]) => ModelEntry[]): void {
	const models = findProvider(providerId)?.models
	if (!models) return
	const changed = change(models)
	if (changed !== models) changeProvider(providerId, () => ({ models: changed }))
}

export function removeProvider(id: string): void {
	useProviderList.setState({ error: '' })
	sendOrShowAgain(ipcClient.providers.remove.invoke(id)).catch(() => {})
}

/** An empty key removes the stored one. */
export function savePluginKey({ id: providerType, pluginId = '' }: ProviderEntry, key: string): void {
	const { setPluginKey, removePluginKey } = ipcClient.providers
	const place = { pluginId, providerType }
	useProviderList.setState({ error: '' })
	sendOrShowAgain(key ? setPluginKey.invoke({ ...place, key }) : removePluginKey.invoke(place)).catch(() => {})
}

export const findProvider = (id: string): ProviderEntry | undefined =>
	useProviderList.getState().providers.find((provider) => provider.id === id)

export const isStored = (id: string): boolean => useProviderList.getState().storedIds.has(id)

/** Resolves when everything that was changed so far is stored, or has failed. */
export const changesStored = async (): Promise<void> => void (await changes)
