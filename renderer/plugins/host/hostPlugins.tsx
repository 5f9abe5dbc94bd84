import { type PluginManifest, PUBLISH_PLUGIN_ID } from '#shared'
import { refreshPluginSettingsTabs } from '../../contributions/settings/settingsTab'
import { ipcClient } from '../../core/ipcClient'
import { isMainWindowPage } from '../../core/isMainWindowPage'
import { translateReason, translateStored } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { readStored, writeStored } from '../../core/pageStorage'
import { Button, endToast, toast } from '../../ui'
import { blockedStarts } from './blockedStarts'
import { loadingMark } from './loadingMark'
import { pluginManager } from './PluginManager'

/**
 * After this number of starts in a row at which the window stopped responding, the plugin that was starting is
 * disabled. If several plugins were starting, or none, the window opens without plugins.
 */
const MAX_BLOCKED = 2
/** Stored while the canvas runs without plugins. */
const WITHOUT_PLUGINS_KEY = 'vellora:canvas-without-plugins'

/**
 * Runs the enabled plugins in this page, and follows when one is enabled or disabled in any window. The returned
 * function stops following.
 */
export function hostPlugins(): () => void {
	const stops = [
		onPush('vellora:plugin:enable', (manifest) => void enable(manifest)),
		onPush('vellora:plugin:disable', async (id) => {
			await pluginManager.disable(id)
			// The notice says why the plugin failed, which no longer matters once it is disabled.
			endToast(noticeOf(id))
			ipcClient.plugins.unloaded.emit(id)
		}),
		onPush('vellora:plugin:data-changed', ({ pluginId }) => refreshPluginSettingsTabs(pluginId)),
	]
	pluginManager.setNotify((message, level) => toast(String(message), level))
	void enableAll()
	if (isMainWindowPage()) void tellOfAppBlocker()
	return () => {
		for (const stop of stops) stop()
	}
}

/** Whether the user has installed the plugin. The app's own plugin is never blamed for a blocked window. */
const isOfUser = (id: string): boolean => id !== PUBLISH_PLUGIN_ID

async function enableAll(): Promise<void> {
	if (isMainWindowPage()) writeStored(WITHOUT_PLUGINS_KEY, undefined)
	else if (readStored(WITHOUT_PLUGINS_KEY)) {
		// The plugin would block this window too, and people may have opened it to disable that plugin.
		warn('plugins-blocked', translateStored('plugin.host.withoutPluginsEither'))
		return
	}
	const suspects = loadingMark.take().filter(isOfUser)
	const running = loadingMark.takeRunning()
	const blocked = blockedStarts.begin()
	// Several plugins that start together may only be too much for a slow computer, so they get a second chance.
	const isSecondChance = suspects.length > 1 && blocked < MAX_BLOCKED
	// If the window stops responding again, only one plugin is starting at that time, so it is clear which one to blame.
	if (suspects.length > 0) pluginManager.startOneByOne()
	try {
		const enabled = await ipcClient.plugins.listEnabled.invoke()
		const isKept = (id: string) => enabled.some(({ manifest, isTrial }) => manifest.id === id && !isTrial)
		// A mere suspicion is enough against a plugin that the user only tries out in the playground.
		const isEnough = (id: string) => !isKept(id) || (blocked >= MAX_BLOCKED && suspects.length === 1)
		const blockedBy = isSecondChance ? undefined : (running ?? suspects.find(isEnough))
		if (blockedBy) await disableBlocker(blockedBy)
		else if (blocked >= MAX_BLOCKED && enabled.some(({ manifest }) => manifest.main && isOfUser(manifest.id))) {
			blockedStarts.forget()
			if (isMainWindowPage()) writeStored(WITHOUT_PLUGINS_KEY, 'yes')
			warn('plugins-blocked', translateStored('plugin.host.withoutPlugins'))
			return
		}
		// A plugin on trial starts quietly, because the user saw its notices when trying it out in the playground.
		for (const { manifest, isTrial: isQuiet } of enabled)
			if (manifest.id !== blockedBy) void enable(manifest, { isQuiet })
	} catch (error) {
		console.error('[plugin] listEnabled recovery failed:', error)
	}
}

/** The id of the notice about this plugin's failure. */
const noticeOf = (id: string): string => `plugin-failed:${id}`

/** Loads the plugin. The main window reports a failure, because the plugin manager shows it only in its own window. */
async function enable(manifest: PluginManifest, options?: { isQuiet?: boolean }): Promise<void> {
	const { lastError } = await pluginManager.enable(manifest, options)
	if (!isMainWindowPage()) return
	const notice = noticeOf(manifest.id)
	if (!lastError) return endToast(notice)
	const gaps = { plugin: manifest.name, why: translateReason(lastError) }
	warn(notice, translateStored('plugin.host.failed', gaps))
}

/** Disables a plugin that seems to have blocked the page before this one, so that it doesn't block this one too. */
async function disableBlocker(id: string): Promise<void> {
	const { disable, getManifest } = ipcClient.plugins
	try {
		await disable.invoke(id)
	} catch (error) {
		console.error(`[plugin] disabling "${id}" failed:`, error)
		return
	}
	const manifest = await getManifest.invoke(id).catch(() => undefined)
	warn(`plugin-blocked:${id}`, translateStored('plugin.host.blocked', { plugin: manifest?.name ?? id }))
}

/** Tells which plugin was disabled at the app's start, because it had blocked the main process. */
async function tellOfAppBlocker(): Promise<void> {
	const plugin = await ipcClient.plugins.appBlocker.invoke()
	if (plugin) warn('plugin-blocked-app', translateStored('plugin.host.blockedApp', { plugin }))
}

/** Shows a warning that has no time limit, but a button to close it. */
function warn(id: string, message: string): void {
	const close = (
		<Button size="sm" look="quiet" onClick={() => endToast(id)}>
			{translateStored('common.close')}
		</Button>
	)
	toast(message, 'warning', { id, lasts: true, action: close })
}
