import { Check } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { type ChatItemOf, cn, type PlanState, summarizeOps } from '#shared'
import { useKeyOf } from '../canvas/workspace/commandKeys'
import { type TextKey, useLocale } from '../core/locale'
import { Button } from '../ui'
import { confirmPlan, rejectPlan } from './plans'
import { ReasonText } from './ReasonText'
import { useAgent } from './useAgent'

const OUTCOMES: Record<Exclude<PlanState, 'pending'>, TextKey> = {
	applied: 'agent.proposal.applied',
	auto: 'agent.proposal.autoApplied',
	rejected: 'agent.proposal.denied',
	expired: 'agent.proposal.stale',
}

/** What an agent wants to change on the canvas, and the choice whether it may. */
export function PlanProposalCard({ item: { id, planId, summary, ops, state } }: { item: ChatItemOf<'plan'> }) {
	const { t } = useLocale()
	const card = useRef<HTMLElement>(null)
	const sought = useAgent(({ soughtItem }) => (soughtItem?.id === id ? soughtItem : undefined))
	useEffect(() => {
		if (sought) card.current?.focus()
	}, [sought])
	const undoKey = useKeyOf('UNDO')
	const { added, updated, deleted, edgesAdded, edgesDeleted, relayout } = summarizeOps(ops)
	const parts = [
		added && t('agent.proposal.summary.added', { count: added }),
		updated && t('agent.proposal.summary.updated', { count: updated }),
		deleted && t('agent.proposal.summary.deleted', { count: deleted }),
		edgesAdded && t('agent.proposal.summary.edgesAdded', { count: edgesAdded }),
		edgesDeleted && t('agent.proposal.summary.edgesDeleted', { count: edgesDeleted }),
		relayout && t('agent.proposal.summary.relayout'),
	].filter(Boolean)
	return (
		<section
			ref={card}
			tabIndex={-1}
			className={cn(
				'grid gap-2 rounded-xl border bg-card p-3 outline-none',
				sought && 'focus:outline-2 focus:outline-focus',
			)}
		>
			<div className="grid gap-1">
				<ReasonText className="font-medium">{summary || t('agent.proposal.summary.fallback')}</ReasonText>
				<span className="font-mono text-muted-foreground text-xs">
					{parts.join(' · ') || t('agent.proposal.summary.none')}
				</span>
			</div>
			{state === 'pending' ? (
				<div className="flex flex-wrap gap-1.5">
					<Button look="primary" onClick={() => void confirmPlan(planId)}>
						<Check />
						{t('agent.proposal.apply')}
					</Button>
					<Button onClick={() => void rejectPlan(planId)}>{t('agent.proposal.deny')}</Button>
				</div>
			) : (
				<span className="text-muted-foreground text-xs">{t(OUTCOMES[state], { key: undoKey })}</span>
			)}
		</section>
	)
}
