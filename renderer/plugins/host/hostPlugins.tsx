import { refreshPluginSettingsTabs } from '../../contributions/settings/settingsTab'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { Button, endToast, toast } from '../../ui'
import { loadingMark } from './loadingMark'
import { pluginManager } from './PluginManager'

/** Runs the enabled plugins in this page, and follows what is done with them anywhere. The returned function ends that. */
export function hostPlugins(): () => void {
	const stops = [
		onPush('vellora:plugin:enable', (manifest) => void pluginManager.enable(manifest)),
		onPush('vellora:plugin:disable', async (id) => {
			await pluginManager.disable(id)
			ipcClient.plugins.unloaded.emit(id)
		}),
		onPush('vellora:plugin:data-changed', ({ pluginId }) => refreshPluginSettingsTabs(pluginId)),
	]
	pluginManager.setNotify((message, level) => toast(String(message), level))
	void enableAll()
	return () => {
		for (const stop of stops) stop()
	}
}

async function enableAll(): Promise<void> {
	const suspects = loadingMark.take()
	const blockedBy = suspects.length === 1 ? suspects[0] : undefined
	if (suspects.length > 1) pluginManager.startOneByOne()
	try {
		if (blockedBy) await disableBlocker(blockedBy)
		const enabled = await ipcClient.plugins.listEnabled.invoke()
		for (const { manifest } of enabled) if (manifest.id !== blockedBy) void pluginManager.enable(manifest)
	} catch (error) {
		console.error('[plugin] listEnabled recovery failed:', error)
	}
}

const BLOCKED = 'plugin-blocked'

/** With it no window would ever open again. */
async function disableBlocker(id: string): Promise<void> {
	const { disable, getManifest } = ipcClient.plugins
	try {
		await disable.invoke(id)
	} catch (error) {
		console.error(`[plugin] disabling "${id}" failed:`, error)
		return
	}
	const manifest = await getManifest.invoke(id).catch(() => undefined)
	const close = (
		<Button size="sm" look="quiet" onClick={() => endToast(BLOCKED)}>
			{translateStored('common.close')}
		</Button>
	)
	const message = translateStored('plugin.host.blocked', { plugin: manifest?.name ?? id })
	toast(message, 'warning', { id: BLOCKED, lasts: true, action: close })
}
