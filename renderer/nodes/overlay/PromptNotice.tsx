/*
 * Shows one notice of the prompt bar with the ways out that fit it. The fields of the notice
 * decide which appear: sign-in choices, a button to the settings, or a button that switches to a
 * successor model. The component keeps no state; closing and switching go to the callbacks of the
 * bar, which owns the notice.
 */
import { X } from 'lucide-react'
import { cn, type ModelCapability } from '#shared'
import { knownName, useLocale } from '../../core/locale'
import { SignInChoices } from '../../frame/SignInChoices'
import { openSettings } from '../../frame/windows/openSettings'
import { wayToMend } from '../../frame/windows/wayToMend'
import { Button, IconButton } from '../../ui'
import type { Successor } from '../generation/successor'
import type { Notice } from './promptState'

interface PromptNoticeProps {
	notice: Notice
	/** The capability that the prompt needs. */
	capability: ModelCapability
	/**
	 * Called only with the successor that the notice itself carries. The caller has to close the
	 * notice, as nothing here does so.
	 */
	onUseModel(successor: Successor): void
	onClose(): void
}

/** Shows an error, or the answer to a prompt if that didn't go into a node. */
export function PromptNotice({ notice, capability, onUseModel, onClose }: PromptNoticeProps) {
	const { text, isError, tab, reason, isWithoutProvider, successor } = notice
	const { t } = useLocale()
	// A way that follows from the reason wins over the tab. With neither, `mend` is undefined and
	// the button isn't drawn.
	const mend = wayToMend(reason) ?? (tab && (() => openSettings(tab)))
	return (
		<div
			role={isError ? 'alert' : 'status'}
			className={cn(
				'flex animate-fade-in items-start gap-2 rounded-lg py-1.5 pr-1.5 pl-3',
				isError ? 'bg-destructive/12 text-destructive-ink' : 'bg-secondary',
			)}
		>
			<div className="grid min-w-0 flex-1 gap-1.5 py-1.5">
				<p className="max-h-40 select-text overflow-y-auto whitespace-pre-wrap break-words">{text}</p>
				{isWithoutProvider && (
					<div className="text-foreground">
						<SignInChoices capability={capability} />
					</div>
				)}
			</div>
			{mend && (
				<Button look="outline" onClick={mend} className="text-foreground">
					{t('node.overlay.openSettings.button')}
				</Button>
			)}
			{successor && (
				<Button look="outline" onClick={() => onUseModel(successor)} className="max-w-1/2 text-foreground">
					<span className="truncate">{t('node.overlay.useSuccessor', { model: knownName(successor.modelId) })}</span>
				</Button>
			)}
			<IconButton label={t('node.overlay.close.title')} onClick={onClose}>
				<X />
			</IconButton>
		</div>
	)
}
