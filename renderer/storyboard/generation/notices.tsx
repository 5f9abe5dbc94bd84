import type { ReactNode } from 'react'
import { useLocale } from '../../core/locale'

const Notice = ({ children }: { children: ReactNode }) => (
	<p className="rounded-md bg-muted px-2.5 py-2 text-muted-foreground text-xs">{children}</p>
)

/** Nobody serves the task. */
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

/** The model takes too few pictures for what people want of it. */
export function ReferenceCapNotice(props: ReferenceCapNoticeProps) {
	const { t } = useLocale()
	return <Notice>{t('storyboard.referenceCapBlocked', { ...props })}</Notice>
}
