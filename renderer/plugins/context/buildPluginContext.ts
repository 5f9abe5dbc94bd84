import type { PluginManifest } from '#shared'
import { saveCanvasNow } from '../../canvas/workspace/documentLife'
import {
	assetTypeRegistry,
	type PluginAssetType,
	type PluginEntity,
} from '../../contributions/registries/assetTypeRegistry'
import { type NodeUiContribution, registerNodeUi } from '../../contributions/registries/nodeUiContributions'
import {
	type PluginModal,
	type PluginModalObject,
	pluginUiRegistry,
} from '../../contributions/registries/pluginUiRegistry'
import { ipcClient } from '../../core/ipcClient'
import type { ToastKind } from '../../ui'
import * as hostComponents from '../../ui'
import { agentRegistry } from '../agents/agentRegistry'
import type { PluginStorage } from '../host/pluginStorage'
import { subscribeJobEvent } from './jobEvents'
import { pluginBus } from './pluginBus'
import { openProcedures, trustedProcedures } from './procedures'
import { storyboardComponents } from './storyboardComponents'
import { subsystemsFor } from './subsystemsFor'
import { isTrusted, restricted } from './trustTiers'

const snapshots = {
	async snapshotCanvas(label = ''): Promise<string> {
		// Only the label is sent below, so edits that the page still holds can reach the snapshot
		// only through this save.
		await saveCanvasNow()
		return (await ipcClient.plugins.snapshotCreate.invoke(label)).id
	},
	async restore(id: string): Promise<void> {
		// Saves first, because unsaved changes would otherwise be saved over the restored board.
		await saveCanvasNow()
		await ipcClient.plugins.snapshotRestore.invoke(id)
	},
}

/**
 * Has the same shape as `snapshots`, so a plugin finds both functions at any trust. Here they
 * return a rejected promise, which `await` turns into an ordinary error.
 */
const refusedSnapshots: typeof snapshots = {
	snapshotCanvas: restricted('history.snapshotCanvas'),
	restore: restricted('history.restore'),
}

interface PluginHost {
	storage: PluginStorage
	notify(message: string, level?: ToastKind): void
	/**
	 * Takes functions that undo a registration, such as the ones that `registerType` and
	 * `registerEntityProvider` return below.
	 */
	registerCleanup(cleanup: () => void): void
}

/** The functions that a plugin is handed. They depend on the `trust` in its manifest. */
export function buildPluginContext(manifest: PluginManifest, { storage, notify, registerCleanup }: PluginHost) {
	const { id: pluginId } = manifest
	const say = (level: 'info' | 'warn' | 'error') => (message: unknown) =>
		console[level](`[plugin:${pluginId}] ${message}`)

	// There is one pair per plugin. `wire` changes the same `subsystems` object that the getters
	// below read.
	const { subsystems, wire } = subsystemsFor(manifest)
	// These three are taken out because they are extended below, `generation` under the name `ai`.
	// The other groups are spread into the context unchanged.
	const { generation, assets, storyboard, ...procedures } = openProcedures
	const context = {
		pluginId,
		manifest,
		registerCleanup,
		storage,
		registerNodeUI: (types: string[], contribution: NodeUiContribution) =>
			registerNodeUi(pluginId, types, contribution),
		ui: {
			notify,
			registerCommand: pluginUiRegistry.registerCommand,
			registerStyle: pluginUiRegistry.registerStyle,
			registerToolbarButton: pluginUiRegistry.registerToolbarButton,
			registerPanel: pluginUiRegistry.registerPanel,
			registerContextMenu: pluginUiRegistry.registerContextMenu,
			registerSettingsTab: pluginUiRegistry.registerSettingsTab,
			registerShortcut: pluginUiRegistry.registerShortcut,
			openModal(modal: PluginModal | PluginModalObject): void {
				// A modal with a finished `contentEl` passes through as it is. Otherwise `render`
				// is called through an arrow function, so that `this` inside it is still the
				// plugin's own modal object.
				const isBuilt = 'contentEl' in modal
				const { title, width } = modal
				pluginUiRegistry.openModal(isBuilt ? modal : { title, width, render: () => modal.render() }, pluginId)
			},
			closeModal: pluginUiRegistry.closeModal,
			// An unknown name gives `undefined`, whereas `storyboardComponents.resolve` throws.
			component: (name: string): unknown => (hostComponents as Record<string, unknown>)[name],
			components: () => Object.keys(hostComponents),
		},
		agent: agentRegistry,
		logger: { info: say('info'), warn: say('warn'), error: say('error') },
		bus: pluginBus,
		get canvas() {
			return subsystems.canvas
		},
		get node() {
			return subsystems.node
		},
		get workflow() {
			return subsystems.workflow
		},
		get template() {
			return subsystems.template
		},
		history: {
			// Passes on five fields of each job and renames `id` to `jobId`, the name that
			// `getJob` and the other job functions suggest to plugins.
			async nodeGenerations(nodeId: string) {
				const { rows } = await ipcClient.jobs.list.invoke({ nodeId })
				return rows.map(({ id, type, status, createdAt, error }) => ({ jobId: id, type, status, createdAt, error }))
			},
			listSnapshots: ipcClient.plugins.snapshotList.invoke,
			...(isTrusted(manifest) ? snapshots : refusedSnapshots),
		},
		...procedures,
		assets: {
			registerType: (type: PluginAssetType) => registerCleanup(assetTypeRegistry.registerType(type)),
			listTypes: assetTypeRegistry.listTypes,
			registerEntityProvider: (type: string, provide: () => PluginEntity[]) =>
				registerCleanup(assetTypeRegistry.registerEntityProvider(pluginId, type, provide)),
			listEntityProviders: assetTypeRegistry.listEntityProviders,
			collectEntities: assetTypeRegistry.collectEntities,
			...assets,
		},
		ai: { ...generation, on: subscribeJobEvent },
		storyboard: {
			...storyboard,
			// Storyboard events travel on the same bus as the plugins' own and differ only by
			// prefix: `on('x')` listens for `storyboard:x`.
			on: (event: string, listener: (payload?: unknown) => void) => pluginBus.on(`storyboard:${event}`, listener),
		},
		storyboardComponents,
		_wire: wire,
	}
	return isTrusted(manifest) ? Object.assign(context, trustedProcedures(pluginId)) : context
}

export type PluginContext = ReturnType<typeof buildPluginContext>
