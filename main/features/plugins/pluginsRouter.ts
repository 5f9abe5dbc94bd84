/*
 * Offers the pages the procedures for managing plugins and those that a plugin itself needs,
 * together with the snapshots of the canvas. A schema describes the input of each call that takes
 * one, and the work is passed on to the modules that own it. A plugin's data, stores and secrets
 * are reached through `ifEnabled`, while files and external links first need
 * `assertTrustedPlugin`. Where the window matters, as for picked folders and unloading, the
 * handler uses the caller's `senderId`.
 */
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import * as z from 'zod'
import { isValidPluginId } from '#shared'
import { appVersion } from '../../core/appVersion'
import { openExternal } from '../../core/desktop'
import { IpcError, wrapped } from '../../core/errors'
import { EXTERNAL_URL_REFUSED, isOpenableExternalUrl } from '../../core/externalUrl'
import { invokeProcedure, validatedProcedure, validatedSend } from '../../ipc/procedures'
import { broadcast } from '../../ipc/push'
import { getActiveCanvasRef } from '../canvas/projects'
import { createSnapshot, listSnapshots, restoreSnapshot } from '../canvas/snapshots'
import { listProviderContributions } from '../providers/contributedVendors'
import { appBlocker } from './appBlocker'
import { listPluginNodeTypes, listPluginPacks } from './contributions'
import { saveDevPlugin } from './devPlugin'
import { listEnabledPlugins } from './enabledPlugins'
import { installPluginFromFolder } from './install/installFromFolder'
import { installPluginFromUrl, parseDownloadUrl } from './install/installFromUrl'
import { discoverExternalPlugins, getPluginManifest } from './manifest'
import { disablePlugin, enablePlugin, uninstallPlugin } from './pluginChanges'
import {
	readPluginData,
	readPluginMigrationVersion,
	readPluginStore,
	writePluginData,
	writePluginMigrationVersion,
	writePluginStore,
} from './pluginData'
import { addPluginFault, listPluginFaults, PluginFault } from './pluginFaults'
import { assertPluginEnabled, assertTrustedPlugin, resolvePluginEntryPath, resolvePluginFsPath } from './pluginGuard'
import { hasPluginSecret, setPluginSecret } from './pluginSecrets'
import { callPluginModule, registerPluginProvider } from './registerProvider'
import { addPluginHost, pageHasUnloaded } from './unloading'

const pluginId = z.string()
/**
 * Builds the schema for calls that need more than the id: `ofPlugin({ storeId: z.string() })`
 * accepts `{ pluginId, storeId }`.
 */
const ofPlugin = <Shape extends z.ZodRawShape>(shape: Shape) => z.object({ pluginId, ...shape })

/**
 * Success is reported only after the change has finished. A rejection passes through unchanged,
 * and whatever the change itself resolves to is dropped.
 */
const done = async (change: Promise<unknown>): Promise<{ success: true }> => {
	await change
	return { success: true }
}

/** Calls `answer`, unless `assertPluginEnabled` throws. */
const ifEnabled = async <Result>(id: string, answer: () => Promise<Result>): Promise<Result> => {
	// `answer` is a function and not a promise, so no read or write has begun when this throws. A
	// plugin that is being unloaded still passes, so it can store its data on the way out.
	await assertPluginEnabled(id)
	return await answer()
}

/**
 * Kept apart from the router because two of its entries, `enable` and `install`, share it.
 */
const enable = validatedProcedure(pluginId, (id) =>
	wrapped(async () => ({ success: true as const, manifest: await enablePlugin(id) })),
)

export const pluginsRouter = {
	list: invokeProcedure(listPluginPacks),
	nodes: invokeProcedure(listPluginNodeTypes),
	listProviderContributions: invokeProcedure(listProviderContributions),
	discoverExternal: invokeProcedure(discoverExternalPlugins),
	/** Registers the calling page as one that runs plugins, so that the app waits for it when a plugin is disabled. */
	listEnabled: invokeProcedure(({ senderId }) => {
		// The page is registered before the list is read, so the app already knows of it when the
		// page gets its plugins.
		addPluginHost(senderId)
		return listEnabledPlugins()
	}),
	getManifest: validatedProcedure(pluginId, getPluginManifest),
	appBlocker: invokeProcedure(appBlocker),
	enable,
	/** Enables a plugin whose folder is in the plugins folder already. */
	install: enable,
	disable: validatedProcedure(pluginId, (id) => done(disablePlugin(id))),
	/** Sent by a window when it has unloaded a plugin after `vellora:plugin:disable`. */
	unloaded: validatedSend(pluginId, (id, { senderId }) => pageHasUnloaded(senderId, id)),
	/** Sent by a window when a plugin fails there. The plugin manager shows the faults of all windows. */
	tellFault: validatedSend(PluginFault, addPluginFault),
	listFaults: invokeProcedure(listPluginFaults),
	uninstall: validatedProcedure(pluginId.refine(isValidPluginId, 'Invalid plugin id'), (id) =>
		wrapped(() => done(uninstallPlugin(id))),
	),
	/** The input is the title of the folder dialog, in the language of the page. */
	installFromLocal: validatedProcedure(
		z.string().default('Select plugin directory (must contain manifest.json)'),
		(title) => wrapped(() => installPluginFromFolder(title)),
	),
	installFromUrl: validatedProcedure(
		z.object({
			url: z.string(),
			allowUpgrade: z.boolean().optional(),
			verifySha256: z
				.string()
				.regex(/^[\da-f]{64}$/)
				.optional(),
			shown: z
				.object({
					id: z.string(),
					trust: z.string().optional(),
					runsCode: z.boolean().optional(),
					permissions: z.array(z.string()).optional(),
				})
				.optional(),
		}),
		({ url, ...options }) => wrapped(() => installPluginFromUrl(parseDownloadUrl(url), options)),
	),

	dataGet: validatedProcedure(pluginId, (id) => ifEnabled(id, () => readPluginData(id))),
	dataSet: validatedProcedure(ofPlugin({ data: z.unknown() }), ({ pluginId, data }) =>
		ifEnabled(pluginId, () => done(writePluginData(pluginId, data))),
	),
	storeGet: validatedProcedure(ofPlugin({ storeId: z.string() }), ({ pluginId, storeId }) =>
		ifEnabled(pluginId, () => readPluginStore(pluginId, storeId)),
	),
	storeSet: validatedProcedure(ofPlugin({ storeId: z.string(), data: z.unknown() }), ({ pluginId, storeId, data }) =>
		ifEnabled(pluginId, () => done(writePluginStore(pluginId, storeId, data))),
	),
	migrationVersionGet: validatedProcedure(pluginId, (id) => ifEnabled(id, () => readPluginMigrationVersion(id))),
	migrationVersionSet: validatedProcedure(ofPlugin({ version: z.string() }), ({ pluginId, version }) =>
		ifEnabled(pluginId, () => done(writePluginMigrationVersion(pluginId, version))),
	),
	secretSet: validatedProcedure(ofPlugin({ key: z.string(), value: z.string() }), ({ pluginId, key, value }) =>
		wrapped(() => ifEnabled(pluginId, () => done(setPluginSecret(pluginId, key, value)))),
	),
	secretHas: validatedProcedure(ofPlugin({ key: z.string() }), ({ pluginId, key }) =>
		ifEnabled(pluginId, () => hasPluginSecret(pluginId, key)),
	),

	registerProvider: validatedProcedure(pluginId, (id) => wrapped(() => done(registerPluginProvider(id)))),
	readMainEntry: validatedProcedure(pluginId, async (id) => {
		// A plugin without a usable manifest is treated like one without a `nodeEntry`: both
		// answer `null`. An entry that leads out of the plugin's folder throws instead.
		const { nodeEntry } = (await getPluginManifest(id)) ?? {}
		return nodeEntry ? resolvePluginEntryPath(id, nodeEntry) : null
	}),
	exec: validatedProcedure(
		ofPlugin({ nodeModulePath: z.string(), args: z.array(z.unknown()) }),
		({ pluginId, nodeModulePath, args }) => wrapped(() => callPluginModule(pluginId, nodeModulePath, args)),
	),

	fsRead: validatedProcedure(ofPlugin({ path: z.string() }), ({ pluginId, path }, { senderId }) =>
		wrapped(async () => {
			// Trust is checked before the path, so a plugin that isn't trusted gets
			// `PLUGIN_NOT_TRUSTED` whatever path it asks for.
			await assertTrustedPlugin(pluginId)
			// The allowed folders depend on the calling window, so the same path can be read from
			// one window and refused in another. The content is decoded as UTF-8, so a binary file
			// doesn't come through unchanged.
			return await readFile(resolvePluginFsPath(senderId, path), 'utf8')
		}),
	),
	fsWrite: validatedProcedure(ofPlugin({ path: z.string(), data: z.string() }), (input, { senderId }) =>
		wrapped(async () => {
			await assertTrustedPlugin(input.pluginId)
			// The path is resolved once, and the same result serves for the folder and the file. A
			// refused path throws here, before a folder is made for it.
			const path = resolvePluginFsPath(senderId, input.path)
			// Creates missing parent folders, so a plugin can write to a new subfolder straight
			// away. An existing file is then overwritten as a whole.
			await mkdir(dirname(path), { recursive: true })
			return await done(writeFile(path, input.data))
		}),
	),
	fsList: validatedProcedure(ofPlugin({ dir: z.string() }), async ({ pluginId, dir }, { senderId }) => {
		await assertTrustedPlugin(pluginId)
		// Only a failure of `readdir`, such as a missing folder, becomes an empty list.
		// `resolvePluginFsPath` throws before there is a promise to catch, so a path outside the
		// allowed folders still rejects.
		return await readdir(resolvePluginFsPath(senderId, dir)).catch((): string[] => [])
	}),
	openExternal: validatedProcedure(ofPlugin({ url: z.string() }), ({ pluginId, url }) =>
		wrapped(async () => {
			await assertTrustedPlugin(pluginId)
			// The URL is checked before it is handed to the system, and a refused one is reported
			// as an error rather than as a success that opened nothing.
			if (!isOpenableExternalUrl(url)) throw new IpcError('INTERNAL', EXTERNAL_URL_REFUSED)
			return await done(openExternal(url))
		}),
	),
	saveDevPlugin: validatedProcedure(
		z.object({ id: z.string(), name: z.string(), description: z.string().optional(), code: z.string() }),
		(plugin) => wrapped(async () => ({ success: true as const, manifest: await saveDevPlugin(plugin) })),
	),

	snapshotCreate: validatedProcedure(z.string(), (label) => wrapped(() => createSnapshot(label))),
	snapshotList: invokeProcedure(listSnapshots),
	snapshotRestore: validatedProcedure(z.string(), (id) =>
		wrapped(async () => {
			// The event must wait for the restore, or a page that reloads its canvas on
			// `canvas:changed` could still read the old board. If the restore fails, no event is
			// sent.
			await restoreSnapshot(id)
			const { canvasId } = await getActiveCanvasRef()
			broadcast('canvas:changed', { canvasId })
			return { success: true as const }
		}),
	),

	getInfo: invokeProcedure(() => ({
		version: appVersion,
		platform: process.platform,
		node: process.versions.node,
	})),
}
