/*
 * Presents the changes that the agent proposes to the canvas, and has them applied or rejected.
 * The counts come from the plan's operations, while the summary above them is the agent's own text
 * or a fallback. The buttons call `confirmPlan` or `rejectPlan` with the plan's id, and the card
 * then follows the item's `state`, which replaces the buttons with an outcome. While the plan is
 * pending, `OrderLine` also follows the jobs already begun for it.
 */
import { Check } from 'lucide-react'
import type { MouseEvent } from 'react'
import { type ChatItemOf, type PlanState, summarizeOps } from '#shared'
import { useKeyOf } from '../canvas/workspace/commandKeys'
import { type TextKey, translateReason, useLocale } from '../core/locale'
import { FailureLine } from '../frame/windows/FailureLine'
import { Button } from '../ui'
import { Answers, ChoiceCard } from './ChoiceCard'
import { focusComposer } from './focusComposer'
import { confirmPlan, rejectPlan } from './plans'
import { ReasonText } from './ReasonText'
import { summaryOf, useOrderedJobs } from './useOrderedJobs'
import { useOrderWords } from './useOrderWords'

/**
 * 'auto' has a text of its own, so that the user can tell a plan applied without a click from one
 * they have confirmed.
 */
const OUTCOMES: Record<Exclude<PlanState, 'pending'>, TextKey> = {
	applied: 'agent.proposal.applied',
	auto: 'agent.proposal.autoApplied',
	rejected: 'agent.proposal.denied',
	expired: 'agent.proposal.stale',
}

type Plan = ChatItemOf<'plan'>

/** A plan of the agent, which the user can apply or reject. */
export function PlanProposalCard({ item }: { item: Plan }) {
	const { id, planId, summary, ops, jobIds, order, laterOrder, outside, state } = item
	const { t } = useLocale()
	const wordsOf = useOrderWords()
	// Wraps either answer in a click handler. The focus goes to the composer before the answer is
	// given, because the pressed button disappears with the pending state. The promise isn't
	// awaited.
	const decide = (answer: (planId: string) => Promise<void>) => (press: MouseEvent) => {
		focusComposer(press)
		void answer(planId)
	}
	// Handed to the outcome's text, so that it can name the key currently set for undoing.
	const undoKey = useKeyOf('UNDO')
	const { added, updated, deleted, edgesAdded, edgesDeleted, relayout } = summarizeOps(ops)
	// A count of 0 is falsy and falls out in the filter. Two added nodes and one added edge give
	// two parts, joined by a dot. If nothing is left, the empty string makes the card show its
	// text for no changes.
	const parts = [
		added && t('agent.proposal.summary.added', { count: added }),
		updated && t('agent.proposal.summary.updated', { count: updated }),
		deleted && t('agent.proposal.summary.deleted', { count: deleted }),
		edgesAdded && t('agent.proposal.summary.edgesAdded', { count: edgesAdded }),
		edgesDeleted && t('agent.proposal.summary.edgesDeleted', { count: edgesDeleted }),
		relayout && t('agent.proposal.summary.relayout'),
	].filter(Boolean)
	return (
		<ChoiceCard id={id} className="bg-card">
			<div className="grid gap-1">
				<ReasonText className="font-medium">{summary || t('agent.proposal.summary.fallback')}</ReasonText>
				<span className="font-mono text-muted-foreground text-xs">
					{parts.join(' · ') || t('agent.proposal.summary.none')}
				</span>
				{outside && (
					<span className="wrap-anywhere text-muted-foreground text-xs">
						{outside.name ? t('agent.proposal.outside', outside) : t('agent.proposal.outside.unnamed')}
					</span>
				)}
				{order && state === 'pending' && <OrderLine order={order} jobIds={jobIds} />}
				{laterOrder && state === 'pending' && <span>{t('agent.proposal.willMake', wordsOf(laterOrder))}</span>}
			</div>
			{state === 'pending' ? (
				<Answers>
					<Button look="primary" onClick={decide(confirmPlan)}>
						<Check />
						{t('agent.proposal.apply')}
					</Button>
					<Button onClick={decide(rejectPlan)}>{t('agent.proposal.deny')}</Button>
				</Answers>
			) : (
				<span className="text-muted-foreground text-xs">{t(OUTCOMES[state], { key: undoKey })}</span>
			)}
		</ChoiceCard>
	)
}

/**
 * Shows what the generations that have begun for the plan make and cost. Part of that may have to be paid even after a
 * rejection.
 */
function OrderLine({ order, jobIds }: Required<Pick<Plan, 'order'>> & Pick<Plan, 'jobIds'>) {
	// Goes through two phases. Until the jobs are over, it says what is being made and, if that
	// isn't free, warns of the cost. Afterwards it says what was made, if anything. A failure is
	// shown in either phase, as soon as one is known.
	const { t, locale } = useLocale()
	const wordsOf = useOrderWords()
	const { isOver, failed, made } = useOrderedJobs(jobIds)
	// The first error found, with failed jobs before the others. Jobs that made something are
	// searched too, as they can carry an error as well. In that case `failed` may be empty, and
	// `FailureLine` gets no `text`, only the reason. With any error, the line about the result
	// counts what was really made instead of repeating the order.
	const why = [...failed, ...made].find(({ error }) => error)?.error
	// The sum is no amount of money, only a test that both are zero. A cost of 0 with one unpriced
	// generation gives 1, so the warning appears although no price is known.
	const isFree = order.costUsd + order.unpriced === 0
	return (
		<>
			{!isOver && <span>{t('agent.proposal.making', wordsOf(order))}</span>}
			{isOver && made.length > 0 && <span>{t('agent.proposal.made', wordsOf(why ? summaryOf(made) : order))}</span>}
			{why && (
				<FailureLine
					text={failed[0] && t('agent.proposal.failed', { count: failed.length, reason: translateReason(why, locale) })}
				>
					{why}
				</FailureLine>
			)}
			{!isFree && !isOver && <span className="text-muted-foreground text-xs">{t('agent.proposal.notFree')}</span>}
		</>
	)
}
