/*
 * Shows what the agent wants to do and passes the user's answer on to `answerPermission`. The card
 * doesn't record the answer itself: it draws buttons while the item's `state` is 'pending', and a
 * line with the outcome once the state has changed. If the request carries an order, a question
 * made from it becomes the heading, and the agent's title moves below it in a muted colour.
 */
import { Check, ShieldQuestion } from 'lucide-react'
import { type MouseEvent, useState } from 'react'
import { type ChatItemOf, cn } from '#shared'
import { type TextKey, translateReason, useLocale } from '../core/locale'
import { Button } from '../ui'
import { Answers, ChoiceCard } from './ChoiceCard'
import { answerPermission } from './controls'
import { focusComposer } from './focusComposer'
import { ReasonText } from './ReasonText'
import { useOrderWords } from './useOrderWords'

type Permission = ChatItemOf<'permission'>

/**
 * Leaving out 'pending' makes the compiler demand a text for each state in which the buttons are
 * gone.
 */
const OUTCOMES: Record<Exclude<Permission['state'], 'pending'>, TextKey> = {
	granted: 'agent.permission.granted',
	denied: 'agent.permission.denied',
	expired: 'agent.permission.stale',
}

/** Whether a title is cut off at first. Some agents put all arguments of a tool call into it. */
const isLong = (title: string): boolean => title.length > 160 || title.split('\n').length > 4

/** A request of the agent for the user's permission. */
export function PermissionCard({ item: { id, requestId, title, options, order, state } }: { item: Permission }) {
	const { t, locale } = useLocale()
	// Matters only for a title that `isLong`. One line of 160 characters is shown whole, while 161
	// characters or five short lines are cut off at first.
	const [isWhole, setWhole] = useState(false)
	const wordsOf = useOrderWords()
	const words = order && wordsOf(order)
	// Compares only the beginning, so 'reject_once' and 'reject_always' both count as refusals.
	const refuses = (kind: string) => kind.startsWith('reject')
	// Makes the click handler for one option; `null` stands for the card's own refusal. Within the
	// list of options, `id` is the option's and hides the card's `id`. The focus moves first,
	// while the pressed button still exists, as the buttons vanish when the state changes.
	const answer = (optionId: string | null) => (press: MouseEvent) => {
		focusComposer(press)
		answerPermission(requestId, optionId)
	}
	return (
		<ChoiceCard id={id} className="border-warning/50 bg-warning/10">
			<div className="flex items-start gap-2">
				<ShieldQuestion aria-hidden className="shrink-0 text-warning-ink" />
				<div className="grid min-w-0 justify-items-start gap-1">
					{words && <span className="font-medium">{t('agent.order.question', words)}</span>}
					<ReasonText
						className={cn(words ? 'text-muted-foreground' : 'font-medium', isLong(title) && !isWhole && 'line-clamp-4')}
					>
						{title}
					</ReasonText>
					{isLong(title) && (
						<Button size="sm" aria-expanded={isWhole} onClick={() => setWhole(!isWhole)}>
							{t(isWhole ? 'common.collapse' : 'common.expand')}
						</Button>
					)}
				</div>
			</div>
			{state === 'pending' ? (
				<Answers>
					{options.map(({ id, label, kind }) => (
						<Button
							key={id}
							look={refuses(kind) ? 'outline' : 'primary'}
							onClick={answer(id)}
							className="h-auto min-h-[30px] max-w-full whitespace-normal py-1 text-left"
						>
							{!refuses(kind) && <Check />}
							{translateReason(label, locale)}
						</Button>
					))}
					{/* Hidden if the agent offers a refusal of its own, which lets it go on working. Two would confuse. */}
					{!options.some(({ kind }) => refuses(kind)) && (
						<Button onClick={answer(null)}>{t('agent.permission.deny')}</Button>
					)}
				</Answers>
			) : (
				<span className="text-muted-foreground text-xs">{t(OUTCOMES[state])}</span>
			)}
		</ChoiceCard>
	)
}
