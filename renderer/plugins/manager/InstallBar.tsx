/*
 * Installs plugins from a typed link or from a local folder. Each way is an action with its own
 * busy state and error, so one can fail without touching the other's message. After a successful
 * installation the list of installed plugins is refreshed; a failure skips that and appears below
 * the controls.
 */
import { FolderOpen, Link } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { isReason } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateStored, useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { Button, ErrorLine, Input } from '../../ui'
import { refreshPlugins } from './installedPlugins'

async function installFromLink(link: string): Promise<void> {
	const url = link.trim()
	// A link of nothing but spaces counts as empty. Pressing Enter can still get here with one, as
	// only the button is disabled then.
	if (!url) throw new Error(translateStored('pluginsTab.urlEmpty'))
	if (!/^https?:\/\//.test(url)) throw new Error(translateStored('pluginsTab.urlBadScheme'))
	await ipcClient.plugins.installFromUrl.invoke({ url, allowUpgrade: true })
	refreshPlugins()
}

async function installFromFolder(): Promise<void> {
	await ipcClient.plugins.installFromLocal.invoke(translateStored('pluginsTab.localInstallTitle'))
	refreshPlugins()
}

/** For plugins that come from elsewhere than the market. */
export function InstallBar() {
	const { t } = useLocale()
	const [link, setLink] = useState('')
	/** The link that was tried last. Its error is hidden once the user changes the link. */
	const [failed, setFailed] = useState('')
	const fromFolder = useAction(installFromFolder)
	const fromLink = useAction(async () => {
		// Keeps the link untrimmed, because it is compared with the field's exact text when the
		// error is shown. Typing the same text again brings the error back.
		setFailed(link)
		try {
			await installFromLink(link)
			setLink('')
		} catch (error) {
			// Cancelling is no error to show. The link stays in the field, since the line that
			// empties it was skipped.
			if (!isReason(error, 'installCancelled')) throw error
		}
	})
	// Handles Enter itself, because a form ignores Enter while its button is disabled.
	const installOnEnter = ({ key, nativeEvent }: KeyboardEvent) => {
		// While an input method is composing text, Enter only confirms the characters, so it must
		// not start the installation.
		if (key === 'Enter' && !nativeEvent.isComposing && !fromLink.isRunning) fromLink.run()
	}
	return (
		<div className="grid gap-2">
			<div className="flex flex-wrap gap-2">
				<Input
					icon={<Link />}
					value={link}
					disabled={fromLink.isRunning}
					placeholder={t('pluginsTab.urlPlaceholder')}
					aria-label={t('pluginsTab.urlPlaceholder')}
					onChange={(event) => setLink(event.target.value)}
					onKeyDown={installOnEnter}
					className="w-auto min-w-60 flex-1"
				/>
				<Button
					busy={fromLink.isRunning}
					disabled={!link.trim()}
					data-tooltip={t('pluginsTab.urlInstallTitle')}
					onClick={fromLink.run}
					className="h-8"
				>
					{t(fromLink.isRunning ? 'pluginsTab.urlInstalling' : 'pluginsTab.urlInstall')}
				</Button>
				<Button
					busy={fromFolder.isRunning}
					data-tooltip={t('pluginsTab.localInstallTitle')}
					onClick={fromFolder.run}
					className="h-8"
				>
					<FolderOpen />
					{t('pluginsTab.localInstall')}
				</Button>
			</div>
			{fromLink.error && failed === link && <ErrorLine boxed>{fromLink.error}</ErrorLine>}
			{fromFolder.error && <ErrorLine boxed>{fromFolder.error}</ErrorLine>}
		</div>
	)
}
