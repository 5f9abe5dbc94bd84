import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '#shared'
import { translateReason, useLocale } from '../../core/locale'

const TONES = {
	ok: { icon: CircleCheck, className: 'text-success-ink' },
	warn: { icon: TriangleAlert, className: 'text-warning-ink' },
	error: { icon: CircleAlert, className: 'text-destructive-ink' },
	note: { icon: Info, className: 'text-muted-foreground' },
}

export interface NoticeProps {
	tone: keyof typeof TONES
	/** A button that solves the problem. */
	action?: ReactNode
	children: string
}

/** A message beside the setting that it is about. An error's message is translated. */
export function Notice({ tone, action, children }: NoticeProps) {
	const { locale } = useLocale()
	const { icon: Icon, className } = TONES[tone]
	return (
		<div className={cn('flex select-text items-start gap-2', className)}>
			<Icon aria-hidden className="mt-px" />
			<span className="min-w-0 break-words">{translateReason(children, locale)}</span>
			{action}
		</div>
	)
}
