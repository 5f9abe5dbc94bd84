import { X } from 'lucide-react'
import { cn } from '#shared'
import { knownName, useLocale } from '../../core/locale'
import { openSettings } from '../../frame/windows/openSettings'
import { wayToMend } from '../../frame/windows/wayToMend'
import { Button, IconButton } from '../../ui'
import type { Notice } from './promptState'

interface PromptNoticeProps {
	notice: Notice
	onUseModel(modelId: string): void
	onClose(): void
}

/** What came of the last prompt, where that is no work of the node. */
export function PromptNotice({ notice, onUseModel, onClose }: PromptNoticeProps) {
	const { text, isError, tab, reason, successor } = notice
	const { t } = useLocale()
	const mend = wayToMend(reason) ?? (tab && (() => openSettings(tab)))
	return (
		<div
			role={isError ? 'alert' : 'status'}
			className={cn(
				'flex animate-fade-in items-start gap-2 rounded-lg py-1.5 pr-1.5 pl-3',
				isError ? 'bg-destructive/12 text-destructive-ink' : 'bg-secondary',
			)}
		>
			<p className="max-h-40 min-w-0 flex-1 select-text overflow-y-auto whitespace-pre-wrap break-words py-1.5">
				{text}
			</p>
			{mend && (
				<Button look="outline" onClick={mend} className="text-foreground">
					{t('node.overlay.openSettings.button')}
				</Button>
			)}
			{successor && (
				<Button look="outline" onClick={() => onUseModel(successor)} className="max-w-1/2 text-foreground">
					<span className="truncate">{t('node.overlay.useSuccessor', { model: knownName(successor) })}</span>
				</Button>
			)}
			<IconButton label={t('node.overlay.close.title')} onClick={onClose}>
				<X />
			</IconButton>
		</div>
	)
}
