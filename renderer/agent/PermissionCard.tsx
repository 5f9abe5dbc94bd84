import { Check, ShieldQuestion } from 'lucide-react'
import type { ChatItemOf } from '#shared'
import { type TextKey, useLocale } from '../core/locale'
import { Button } from '../ui'
import { answerPermission } from './controls'
import { ReasonText } from './ReasonText'

type Permission = ChatItemOf<'permission'>

const OUTCOMES: Record<Exclude<Permission['state'], 'pending'>, TextKey> = {
	granted: 'agent.permission.granted',
	denied: 'agent.permission.denied',
	expired: 'agent.permission.stale',
}

/** What an agent asks leave for. */
export function PermissionCard({ item: { requestId, title, options, state } }: { item: Permission }) {
	const { t } = useLocale()
	const refuses = (kind: string) => kind.startsWith('reject')
	return (
		<section className="grid gap-2 rounded-xl border border-warning/50 bg-warning/10 p-3">
			<div className="flex items-start gap-2">
				<ShieldQuestion aria-hidden className="text-warning-ink" />
				<ReasonText className="min-w-0 font-medium">{title}</ReasonText>
			</div>
			{state === 'pending' ? (
				<div className="flex flex-wrap gap-1.5">
					{options.map(({ id, label, kind }) => (
						<Button
							key={id}
							look={refuses(kind) ? 'outline' : 'primary'}
							onClick={() => answerPermission(requestId, id)}
							className="h-auto min-h-[30px] max-w-full whitespace-normal py-1 text-left"
						>
							{!refuses(kind) && <Check />}
							{label}
						</Button>
					))}
					{/* Two ways to refuse would make people wonder: the agent's own lets it go on. */}
					{!options.some(({ kind }) => refuses(kind)) && (
						<Button onClick={() => answerPermission(requestId, null)}>{t('agent.permission.deny')}</Button>
					)}
				</div>
			) : (
				<span className="text-muted-foreground text-xs">{t(OUTCOMES[state])}</span>
			)}
		</section>
	)
}
