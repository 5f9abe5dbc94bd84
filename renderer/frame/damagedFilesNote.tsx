/*
 * Collects the copies that the main process reports, and lists them in one lasting message. Each
 * report adds to the list and shows the message again under the same id.
 */
import { ipcClient } from '../core/ipcClient'
import { useLocale } from '../core/locale'
import { Button, endToast, toast } from '../ui'

const TOAST_ID = 'files.damaged'

/** Shows where the copies of damaged files are, until the user closes the message. */
export function followDamagedFiles(): () => void {
	let copies: string[] = []
	// The list is emptied too, so that a later report starts a new one instead of repeating copies
	// the user has already dismissed.
	const close = () => {
		copies = []
		endToast(TOAST_ID)
	}
	return ipcClient.system.damagedFiles.subscribe((copy) => {
		copies = [...copies, copy]
		toast(<Note copies={copies} />, 'warning', { id: TOAST_ID, lasts: true, action: <CloseButton close={close} /> })
	})
}

function Note({ copies }: { copies: readonly string[] }) {
	const { t } = useLocale()
	return (
		<>
			{t('errors.filesDamaged')}
			<ul className="mt-1 grid max-h-48 gap-1 overflow-y-auto text-muted-foreground text-xs">
				{copies.map((copy) => (
					<li key={copy}>{copy}</li>
				))}
			</ul>
		</>
	)
}

function CloseButton({ close }: { close: () => void }) {
	const { t } = useLocale()
	return (
		<Button size="sm" look="quiet" onClick={close}>
			{t('common.close')}
		</Button>
	)
}
