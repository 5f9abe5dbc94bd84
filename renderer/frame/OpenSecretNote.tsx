import { TriangleAlert } from 'lucide-react'
import { queryOf, useAnswer } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import { useLocale } from '../core/locale'

/** A warning below a field for a secret. Shown only if secrets are stored unencrypted on this computer. */
export function OpenSecretNote() {
	const { t } = useLocale()
	if (useAnswer(queryOf(ipcClient.secrets.status)).data?.encrypted !== false) return null
	return (
		<p className="flex items-start gap-1.5 text-muted-foreground text-xs">
			<TriangleAlert aria-hidden className="mt-px size-3.5 text-warning-ink" />
			{t('settings.secrets.unprotected')}
		</p>
	)
}
