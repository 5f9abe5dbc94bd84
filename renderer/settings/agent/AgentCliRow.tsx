/*
 * Draws one row for a command-line agent, with its state, its version and a way to make it the
 * default. Everything about the agent comes in through `cli`; the row itself only remembers
 * whether its details are open. Choosing the default is left to the parent through `onSetDefault`,
 * and the result returns as `isDefault`. The details hold the reason and install hint of an
 * unavailable agent, and any caveats.
 */
import { Check, ChevronDown, Star, TerminalSquare } from 'lucide-react'
import { useId, useState } from 'react'
import { type CliStatus, cn } from '#shared'
import { translateReason, useLocale } from '../../core/locale'
import { CopyButton } from '../../frame/CopyButton'
import { Badge, Button, IconButton } from '../../ui'
import { Notice } from '../window/Notice'

interface AgentCliRowProps {
	cli: CliStatus
	isDefault: boolean
	onSetDefault(): void
}

/** One coding agent: whether it is installed on this computer, and if not, how to install it. */
export function AgentCliRow({ cli, isDefault, onSetDefault }: AgentCliRowProps) {
	const { t, locale } = useLocale()
	const [isOpen, setOpen] = useState(false)
	// Names the section and describes both buttons, whose own labels are the same in each row.
	const nameId = useId()
	const { name, available, version, reason, installHint, caveats } = cli
	// An available agent without caveats has nothing to unfold, so it gets no chevron. One with a
	// single caveat does.
	const hasDetails = !available || caveats.length > 0
	// The chevron's `::after` is positioned against the `relative` row and lies over all of it.
	// The button for the default therefore needs `relative z-1`, or its clicks would unfold the
	// row instead. The details test `hasDetails` again, because `isOpen` can still be true after a
	// new detection leaves nothing to show.
	return (
		<section aria-labelledby={nameId}>
			<div className="relative flex min-h-12 items-center gap-2.5 px-4 py-2">
				<span className={cn('size-2 shrink-0 rounded-full', available ? 'bg-success' : 'bg-warning')} />
				<TerminalSquare aria-hidden className="text-muted-foreground" />
				<span id={nameId} className="truncate font-medium">
					{name}
				</span>
				{/* The version only gets the room that the name leaves. */}
				{version && (
					<span className="max-w-max flex-1 truncate font-mono text-muted-foreground text-xs">{version}</span>
				)}
				{isDefault && (
					<Badge tone="primary" className="max-sm:hidden">
						<Star aria-hidden className="size-3 fill-current" /> {t('agent.defaultBadge')}
					</Badge>
				)}
				<span className="ml-auto" />
				{hasDetails && (
					<IconButton
						label={t(isOpen ? 'common.collapse' : 'common.expand')}
						aria-describedby={nameId}
						aria-expanded={isOpen}
						onClick={() => setOpen(!isOpen)}
						// The button's `::after` covers the row, so a click on the row counts too.
						className="after:absolute after:inset-0 not-disabled:active:scale-none"
					>
						<ChevronDown className={cn('transition-transform', isOpen && 'rotate-180')} />
					</IconButton>
				)}
				{isDefault ? (
					<span className="flex h-[30px] shrink-0 items-center gap-1.5 px-2.5 text-primary-ink">
						<Check aria-hidden /> {t('agent.defaultStatus')}
					</span>
				) : (
					<Button disabled={!available} aria-describedby={nameId} onClick={onSetDefault} className="relative z-1">
						{t('agent.setDefault')}
					</Button>
				)}
			</div>
			{isOpen && hasDetails && (
				<div className="grid grid-cols-1 gap-2 px-4 pb-3.5 pl-[50px]">
					{!available && reason && (
						<p className="break-words text-muted-foreground">{translateReason(reason, locale)}</p>
					)}
					{!available && installHint && (
						<div className="flex items-center gap-1.5">
							<code className="min-w-0 select-all break-words rounded-sm bg-muted px-2 py-1 font-mono text-xs">
								{installHint}
							</code>
							<CopyButton text={installHint} />
						</div>
					)}
					{caveats.map(({ message }) => (
						<Notice key={message} tone="warn">
							{message}
						</Notice>
					))}
				</div>
			)}
		</section>
	)
}
