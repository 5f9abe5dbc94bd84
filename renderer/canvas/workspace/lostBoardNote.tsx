import { useLocale } from '../../core/locale'
import { Button, endToast, toast } from '../../ui'

/** Says where the file is kept that a canvas could not be read from, until people have seen it. */
export function noteLostBoard(keptAs: string): void {
	toast(<Note keptAs={keptAs} />, 'warning', { id: keptAs, lasts: true, action: <CloseButton id={keptAs} /> })
}

function Note({ keptAs }: { keptAs: string }) {
	const { t } = useLocale()
	return (
		<>
			{t('errors.canvasLoadFailed')}
			<br />
			{t('errors.canvasKept')}
			<br />
			{keptAs}
		</>
	)
}

function CloseButton({ id }: { id: string }) {
	const { t } = useLocale()
	return (
		<Button size="sm" look="quiet" onClick={() => endToast(id)}>
			{t('common.close')}
		</Button>
	)
}
