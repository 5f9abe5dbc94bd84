import type { ReactNode } from 'react'
import { useLocale } from '../../core/locale'

const Notice = ({ children }: { children: ReactNode }) => (
	<p className="rounded-md bg-muted px-2.5 py-2 text-muted-foreground text-xs">{children}</p>
)

/** Says that no provider is set up for the task. */
export function RouteMissingNotice({ task }: { task: string }) {
	const { t } = useLocale()
	return <Notice>{t('storyboard.routeMissing', { task })}</Notice>
}

interface ReferenceCapNoticeProps {
	model: string
	/** How many pictures the model takes. */
	cap: number
	action: string
	need: number
}

/** Says that the model takes fewer pictures than the action needs. */
export function ReferenceCapNotice(props: ReferenceCapNoticeProps) {
	const { t } = useLocale()
	return <Notice>{t('storyboard.referenceCapBlocked', { ...props })}</Notice>
}
