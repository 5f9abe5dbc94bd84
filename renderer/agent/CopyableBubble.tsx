import { Check, Copy } from 'lucide-react'
import { type ReactNode, useRef } from 'react'
import { cn } from '#shared'
import { useLocale } from '../core/locale'
import { useCopy } from '../frame/useCopy'

interface CopyableBubbleProps {
	/** The name of the speaker, for screen readers. Other users see it by the side on which the bubble is. */
	speaker: string
	/** The accessible name of the button. */
	label: string
	className?: string
	children: ReactNode
}

/** A message with a button that copies its text as it is displayed. */
export function CopyableBubble({ speaker, label, className, children }: CopyableBubbleProps) {
	const { t } = useLocale()
	const content = useRef<HTMLDivElement>(null)
	const { isCopied, copy } = useCopy()
	return (
		<div className={cn('group/bubble relative flex min-w-0 items-end gap-1', className)}>
			<span className="sr-only">{speaker}</span>
			<div ref={content} className="min-w-0">
				{children}
			</div>
			<button
				type="button"
				aria-label={label}
				data-tooltip={t('agent.message.copy')}
				// biome-ignore lint/performance/useDomNodeTextContent: lines and paragraphs are to stay apart
				onClick={() => void copy(content.current?.innerText ?? '')}
				className="grid size-6 shrink-0 place-items-center rounded-sm text-muted-foreground opacity-0 transition hover:bg-accent hover:text-accent-foreground focus-visible:opacity-100 group-hover/bubble:opacity-100 [&>svg]:size-3.5"
			>
				{isCopied ? <Check className="text-success-ink" /> : <Copy />}
			</button>
		</div>
	)
}
