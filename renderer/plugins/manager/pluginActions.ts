/*
 * Enables, disables or uninstalls one plugin through the main process. All three share one run,
 * and so one isRunning and one error.
 */
import type { PluginManifest } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { confirm } from '../../ui'
import { refreshPlugins } from './installedPlugins'

/** The actions for one installed plugin, which take effect in all windows. `error` says why the last one failed. */
export function usePluginActions({ id, name }: Pick<PluginManifest, 'id' | 'name'>) {
	const { t } = useLocale()
	// The list is read again only once the change has succeeded. If it rejects, refreshPlugins is
	// skipped.
	const { run, isRunning, error } = useAction(async (change: () => Promise<unknown>) => {
		await change()
		refreshPlugins()
	})
	const uninstall = async () => {
		const question = {
			title: t('pluginManager.uninstall'),
			message: t('pluginManager.uninstallQuestion', { name, id }),
			confirmLabel: t('pluginManager.uninstallConfirm'),
			danger: true,
		}
		// The question comes before run, so declining it starts no action.
		if (await confirm(question)) run(() => ipcClient.plugins.uninstall.invoke(id))
	}
	return {
		isRunning,
		error,
		enable: () => run(() => ipcClient.plugins.enable.invoke(id)),
		disable: () => run(() => ipcClient.plugins.disable.invoke(id)),
		uninstall: () => void uninstall(),
	}
}
