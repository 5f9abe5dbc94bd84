/*
 * Answers calls about providers: listing, storing, removing and testing them, and keeping the keys
 * of plugin vendors. Zod schemas check the input before a handler sees it, the store makes the
 * change, and windows are told once it has succeeded. A new key is then tried without the caller
 * waiting for the result. Where the models are those that a server's owner installed, they are
 * read from the server after the provider is switched on or created.
 */
import * as z from 'zod'
import { tasksByVendor } from '#ai'
import { contributedModels, type ModelCapability, type ProviderView } from '#shared'
import { wrapped } from '../../core/errors'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { broadcast, notifyProvidersChanged } from '../../ipc/push'
import { listProviderContributions } from './contributedVendors'
import { testConnection, tryOnceStored } from './keyTrials'
import { adoptModels, isFilledByOwner } from './ownersModels'
import { removePluginProviderKey, setPluginProviderKey } from './pluginKeys'
import { clearRemoteModelCache, listRemoteModels } from './remoteModels'
import { sessionsRouter } from './sessions/sessionsRouter'
import {
	ensureProvider,
	listProviders,
	MissingKeyError,
	type ProviderInput,
	removeProvider,
	resolveCredentials,
	upsertProvider,
} from './store'

const optionalText = z.string().optional()
const optionalNumber = z.number().optional()
/**
 * Any text passes as a capability, so an unknown one isn't refused here. A missing list becomes an
 * empty one.
 */
const capabilities = z.array(z.custom<ModelCapability>((value) => typeof value === 'string')).default([])

const modelInput = z.object({
	modelId: z.string().min(1),
	name: optionalText,
	caps: capabilities,
	enabled: z.boolean().default(true),
	maxOutputTokens: optionalNumber,
	maxRefImages: optionalNumber,
	maxRefVideos: optionalNumber,
	maxRefAudios: optionalNumber,
})

/**
 * Zod drops fields that aren't named here. A page can therefore send back a whole view, and
 * `hasKey` or `obstacle` won't reach the store.
 */
const providerInput = z.object({
	id: optionalText,
	type: z.string().min(1),
	name: optionalText,
	apiHost: optionalText,
	anthropicApiHost: optionalText,
	apiVersion: optionalText,
	extraHeaders: z.record(z.string(), z.string()).optional(),
	enabled: z.boolean().optional(),
	isDefault: z.boolean().optional(),
	models: z.array(modelInput).optional(),
	apiKey: optionalText,
	label: optionalText,
	baseURL: optionalText,
	model: optionalText,
})

const wantedProvider = z.object({
	type: z.string().min(1),
	id: z.string().min(1),
	name: optionalText,
	apiKey: optionalText,
	models: z.array(z.object({ id: z.string().min(1), name: optionalText, caps: capabilities })).optional(),
})

const pluginKey = z.object({ pluginId: z.string(), providerType: z.string() })

async function listModels(providerId: string) {
	try {
		return await listRemoteModels(await resolveCredentials(providerId))
	} catch (error) {
		if (!(error instanceof MissingKeyError)) throw error
		// Some vendors list their models without a key.
		const provider = (await listProviders()).find(({ id }) => id === providerId)
		if (!provider) throw error
		// The credentials couldn't be resolved, so type and address come from the view, and the
		// stored headers, whose values it doesn't have, aren't sent. If this fails too, the caller
		// gets the first error, which names the missing key.
		const { type, baseURL } = provider
		return await listRemoteModels({ providerId, type, apiKey: '', baseURL }).catch(() => {
			throw error
		})
	}
}

/**
 * Stores the provider and starts a test of its new key. The caller doesn't wait for that test, because `noteRefusal`
 * tells the windows if the key is wrong.
 */
async function storeProvider(input: ProviderInput): Promise<ProviderView> {
	const isOn = async () => (await listProviders()).some(({ id, enabled }) => id === input.id && enabled)
	// Has to be found out before storing, because afterwards the provider would already be on. A
	// new provider counts as switched on unless `enabled` is false; one that was on keeps its list
	// without asking the server.
	const isSwitchedOn = isFilledByOwner(input.type) && input.enabled !== false && !(await isOn())
	const storing = notifyProvidersChanged(upsertProvider(input))
	// An empty key keeps the stored one, so there is nothing new to try.
	if (input.apiKey) tryOnceStored(storing)
	const stored = await storing
	// The provider is stored already, so a server that doesn't answer must not make the call fail.
	// The models then stay as they are.
	if (isSwitchedOn) await adoptModels(stored.id).catch(() => {})
	return stored
}

/** Describes a plugin's vendor as a provider. */
async function findContributed(type: string) {
	const found = (await listProviderContributions()).find((contribution) => contribution.type === type)
	if (!found) return null
	const { modalities: _, ...contribution } = found
	const models = contributedModels(found).map(({ modelId, ...model }) => ({ id: modelId, ...model }))
	// No provider is stored, so the type serves as id. `resolveProviderContext` accepts it as
	// such.
	return { ...contribution, id: type, name: type, models, enabled: true, isDefault: false }
}

async function findByType(type: string) {
	// The first stored provider of the type is taken, even if it is disabled. It goes before a
	// plugin's description of the same type.
	const provider = (await listProviders()).find((provider) => provider.type === type)
	if (!provider) return await findContributed(type)
	const { id, name, apiHost, enabled, hasKey, isDefault } = provider
	const models = provider.models.map(({ modelId, name, caps, enabled }) => ({ id: modelId, name, caps, enabled }))
	return { id, type, name, apiHost, models, enabled, hasKey, isDefault }
}

/** Tells every window once the change is stored. */
const announced = (change: Promise<void>): Promise<{ success: true }> =>
	wrapped(async () => {
		// The change is already running when it is passed in. If it fails, no window is told.
		await notifyProvidersChanged(change)
		return { success: true }
	})

export const providersRouter = {
	session: sessionsRouter,
	list: invokeProcedure(listProviders),
	/** The tasks that each vendor can do, by vendor type. */
	tasks: invokeProcedure(tasksByVendor),
	upsert: validatedProcedure(providerInput, (input) => {
		// A new key or address may lead to other models, so the remembered lists are dropped.
		clearRemoteModelCache()
		return wrapped(() => storeProvider(input))
	}),
	remove: validatedProcedure(z.string(), (providerId) => {
		clearRemoteModelCache()
		return announced(removeProvider(providerId))
	}),
	testConnection: validatedProcedure(z.string(), (providerId) => wrapped(() => testConnection(providerId))),
	listModels: validatedProcedure(z.string(), (providerId) => wrapped(() => listModels(providerId))),
	findByType: validatedProcedure(z.string(), findByType),
	/** For plugins that need a vendor: adds a provider of its type unless there is one. */
	ensureConfigured: validatedProcedure(wantedProvider, async ({ models, ...input }) => {
		// Plugins name a model by `id`, stored records by `modelId`.
		const records = models?.map(({ id, ...model }) => ({ modelId: id, ...model }))
		const answer = await ensureProvider({ ...input, name: input.name ?? input.id, models: records })
		// If there was a provider of this type, the call ends here, without a push, a trial of the
		// given key or a reading of models.
		if (!answer.created) return answer
		broadcast('providers:changed')
		if (input.apiKey) tryOnceStored(Promise.resolve(answer))
		if (isFilledByOwner(input.type)) await adoptModels(answer.id).catch(() => {})
		return answer
	}),
	setPluginKey: validatedProcedure(pluginKey.extend({ key: z.string() }), ({ pluginId, providerType, key }) =>
		announced(setPluginProviderKey(pluginId, providerType, key)),
	),
	removePluginKey: validatedProcedure(pluginKey, ({ pluginId, providerType }) =>
		announced(removePluginProviderKey(pluginId, providerType)),
	),
}
