/*
 * Lists the coding agents, lets the user choose the default one, and sets the folder they work in.
 * The list comes from the `agentClis` answer and the choices from the agent settings, which are
 * read once on mount. Detection, choosing an agent and changing the folder are separate actions,
 * each with its own error. `Workspace` reads the same settings by itself, so nothing has to be
 * passed down to it.
 */
import { FolderOpen, RefreshCw } from 'lucide-react'
import { useEffect, useState } from 'react'
import { cn } from '#shared'
import { agentClis } from '../../core/agents/agentClis'
import { changeAgentSettings, readAgentSettings, useAgentSettings } from '../../core/agents/agentSettings'
import { useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { Button, Card, Disclosure, ErrorLine } from '../../ui'
import { SettingsPage } from '../../ui/SettingsPage'
import { AgentCliRow } from './AgentCliRow'

/** The coding agents: which of them is the default, and the folder in which they work. */
export function AgentPanel() {
	const { t } = useLocale()
	// Until there is an answer the list is empty, and an empty list shows the text about
	// detecting.
	const { data: clis = [] } = useAnswer(agentClis)
	const { settings } = useAgentSettings()
	const [isExplained, setExplained] = useState(false)
	// The answer is dropped here; the rows are drawn only from `agentClis`.
	const detecting = useAction(async () => void (await ipcClient.agent.redetectClis.invoke()))
	// The model is reset in the same change as the agent, so a model chosen with the previous
	// agent is not carried over to the new one.
	const choosing = useAction((defaultCliId: string) => changeAgentSettings({ defaultCliId, defaultModel: undefined }))
	// `void` keeps the promise from being returned, since React would take a returned value for a
	// cleanup function.
	useEffect(() => void readAgentSettings(), [])

	return (
		<SettingsPage
			title={t('agent.title')}
			note={t('agent.note')}
			action={
				<Button disabled={detecting.isRunning} onClick={() => detecting.run()}>
					<RefreshCw aria-hidden className={cn(detecting.isRunning && 'animate-spin')} />
					{t('agent.redetect')}
				</Button>
			}
		>
			<Workspace />
			{(detecting.error || choosing.error) && <ErrorLine boxed>{detecting.error || choosing.error}</ErrorLine>}
			{clis.length === 0 ? (
				<p className="text-muted-foreground">{t('agent.detecting')}</p>
			) : (
				<Card className="divide-y">
					{clis.map((cli) => (
						<AgentCliRow
							key={cli.id}
							cli={cli}
							isDefault={cli.id === settings?.defaultCliId}
							onSetDefault={() => choosing.run(cli.id)}
						/>
					))}
				</Card>
			)}
			<Card>
				<Disclosure title={t('agent.workspace.summary')} isOpen={isExplained} onToggle={setExplained}>
					<p className="text-muted-foreground">
						<code>{t('agent.workspace.skillsHint')}</code>
						{t('agent.workspace.note.after')}
						<code>{t('agent.workspace.userSkillsHint')}</code>
						{t('agent.workspace.note.afterUser')}
					</p>
				</Disclosure>
			</Card>
		</SettingsPage>
	)
}

/**
 * Shows the working folder and lets the user pick another or go back to the default. The button
 * for going back appears only while a folder of the user's own is set.
 */
function Workspace() {
	const { t } = useLocale()
	const { settings } = useAgentSettings()
	const changing = useAction(changeAgentSettings)
	// Picking and saving are one action, so the button stays busy until the new folder is saved,
	// and a failure of either step ends up in `picking.error`.
	const picking = useAction(async () => {
		const picked = await ipcClient.agent.pickWorkspaceDir.invoke(t('agent.workspace.pick'))
		// Closing the dialog without a choice leaves the settings as they are.
		if (!picked.canceled) await changeAgentSettings({ workspaceDir: picked.path })
	})
	// The user's own folder wins, then the default one; the placeholder text shows while neither
	// is known, for instance before the settings are read.
	const folder = settings?.workspaceDir ?? settings?.defaultWorkspaceDir ?? t('agent.workspace.unset')
	// One line serves both actions; an error from picking hides one from clearing.
	const error = picking.error || changing.error
	return (
		<Card>
			<div className="flex items-center gap-3 px-4 py-3">
				<FolderOpen aria-hidden className="text-muted-foreground" />
				<div className="grid min-w-0 flex-1 gap-0.5">
					<span className="font-medium">{t('agent.workspace.title')}</span>
					<span data-tooltip={folder} className="select-text truncate font-mono text-muted-foreground text-xs">
						{folder}
					</span>
				</div>
				{settings?.workspaceDir && (
					<Button look="quiet" onClick={() => changing.run({ workspaceDir: undefined })}>
						{t('agent.workspace.clear')}
					</Button>
				)}
				<Button disabled={!settings} busy={picking.isRunning} onClick={() => picking.run()}>
					{t('agent.workspace.pick')}
				</Button>
			</div>
			{error && <ErrorLine className="px-4 pb-3">{error}</ErrorLine>}
		</Card>
	)
}
