/*
 * Asks the user to confirm an install and shows what the plugin is. A plugin that runs code gets
 * its trust level and permissions listed, while any other gets one sentence about themes. The
 * dialog keeps no state: its parent renders it to ask the question and stops rendering it once one
 * of the two callbacks has come.
 */
import { ShieldAlert } from 'lucide-react'
import type { PluginManifest } from '#shared'
import { useLocale } from '../../core/locale'
import { Button, Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from '../../ui'
import { runsCode, type ShownPlugin } from './shownPlugin'

interface InstallPermissionDialogProps {
	plugin: ShownPlugin
	/** The installed plugin with the same id, which will be replaced. */
	replaced?: Pick<PluginManifest, 'name' | 'version'>
	/**
	 * Only the primary button leads here. The dialog does not close itself, so the parent has to
	 * remove it.
	 */
	onConfirm(): void
	/**
	 * Called by the cancel button and also when the dialog itself asks to close, for example on
	 * Escape. A click outside does not count, because its default is prevented.
	 */
	onCancel(): void
}

/** Tells what a plugin asks for before it is installed. */
export function InstallPermissionDialog({ plugin, replaced, onConfirm, onCancel }: InstallPermissionDialogProps) {
	const { t } = useLocale()
	// A manifest without a permission list counts as one with an empty list, so the dialog says
	// that there are no permissions. A missing version is shown as "v?".
	const { name, version, trust, permissions = [] } = plugin
	return (
		<Dialog open onOpenChange={onCancel}>
			<DialogContent
				showCloseButton={false}
				onInteractOutside={(event) => event.preventDefault()}
				className="sm:max-w-[440px]"
			>
				<DialogTitle className="flex items-center gap-2 pr-0">
					<ShieldAlert aria-hidden className="size-5 text-warning-ink" />
					{t('installDialog.title')}
				</DialogTitle>
				<DialogDescription asChild className="text-foreground">
					<div className="grid gap-3">
						<p className="wrap-anywhere text-base">
							<strong>{name}</strong> <span className="text-muted-foreground">v{version ?? '?'}</span>
						</p>
						{replaced && <p className="text-warning-ink">{t('installDialog.replaces', replaced)}</p>}
						{runsCode(plugin) ? (
							<>
								<p>
									{t('installDialog.runsIn')}{' '}
									<strong>{t(trust === 'safe' ? 'installDialog.safe' : 'installDialog.trusted')}</strong>{' '}
									{t('installDialog.access')}
								</p>
								{permissions.length > 0 ? (
									<ul className="grid max-h-40 gap-1 overflow-y-auto">
										{permissions.map((permission, place) => (
											<li key={place}>
												<code className="wrap-anywhere font-mono text-warning-ink text-xs">{permission}</code>
											</li>
										))}
									</ul>
								) : (
									<p className="text-muted-foreground italic">{t('installDialog.noPermissions')}</p>
								)}
								<p className="text-muted-foreground text-xs">{t('installDialog.note')}</p>
							</>
						) : (
							<p>{t('installDialog.onlyTheme')}</p>
						)}
					</div>
				</DialogDescription>
				<DialogFooter>
					<Button onClick={onCancel}>{t('common.cancel')}</Button>
					<Button look="primary" onClick={onConfirm}>
						{t('installDialog.confirm')}
					</Button>
				</DialogFooter>
			</DialogContent>
		</Dialog>
	)
}
