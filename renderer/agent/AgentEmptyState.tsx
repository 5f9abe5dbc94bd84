/*
 * Chooses what the panel shows in place of the message field while no session is bound. The
 * conditions are tested from top to bottom and the first that fits decides: a start in progress,
 * settings not loaded, no default tool, a failed start, and last the offer to create or reconnect
 * a session. A start in progress comes first, so its waiting text hides an earlier error.
 */
import { Bot } from 'lucide-react'
import { agentClis } from '../core/agents/agentClis'
import { useAgentSettings } from '../core/agents/agentSettings'
import { useAnswer } from '../core/answers'
import { useLocale } from '../core/locale'
import { openSettings } from '../frame/windows/openSettings'
import { Button, EmptyState, ErrorLine, Spinner } from '../ui'
import { ReasonText } from './ReasonText'
import { createSession, startSession } from './sessions'
import { useAgent } from './useAgent'

const openAgentSettings = () => openSettings('agent')

/** Shown while no agent runs. Tells what is happening, or what the user can do. */
export function AgentEmptyState() {
	const { t } = useLocale()
	const { pending, status, startError, sessionEntries, entries } = useAgent()
	const { settings } = useAgentSettings()
	// Undefined until the list has arrived, or if it lacks the chosen tool. The waiting text then
	// names no tool.
	const tool = useAnswer(agentClis).data?.find(({ id }) => id === settings?.defaultCliId)
	if (pending || status === 'spawning')
		return <Waiting text={tool ? t('agent.starting.named', { name: tool.name }) : t('agent.starting.generic')} />
	if (!settings) return <Waiting text={t('agent.loading')} />

	const settingsButton = (look: 'primary' | 'outline') => (
		<Button look={look} onClick={openAgentSettings}>
			{t('agent.empty.goSettings')}
		</Button>
	)
	if (!settings.defaultCliId) {
		return (
			<EmptyState
				icon={<Bot aria-hidden />}
				title={t('agent.empty.noDefault.title')}
				detail={
					<>
						{t('agent.empty.noDefault.line1')}
						<br />
						{t('agent.empty.noDefault.line2')}
					</>
				}
				action={settingsButton('primary')}
			/>
		)
	}
	if (startError !== undefined) {
		const last = entries.at(-1)
		// The chat above may already end with this very error. Then only the buttons are shown, so
		// that it doesn't appear twice.
		const isSaidAbove = last?.kind === 'error' && last.text === startError
		return (
			<div className="grid gap-3">
				{!isSaidAbove && (
					<ErrorLine boxed className="max-h-48 overflow-y-auto">
						<ReasonText>{startError}</ReasonText>
					</ErrorLine>
				)}
				<div className="flex justify-center gap-2">
					<Button look="primary" onClick={() => void startSession()}>
						{t('agent.retry')}
					</Button>
					{settingsButton('outline')}
				</div>
			</div>
		)
	}
	// Without any session entries the button creates a session; otherwise it calls `startSession`,
	// as the retry button does.
	const isFirst = sessionEntries.length === 0
	return (
		<EmptyState
			icon={<Bot aria-hidden />}
			title={t(isFirst ? 'agent.firstSession' : 'agent.disconnected')}
			action={
				<Button look="primary" onClick={() => void (isFirst ? createSession() : startSession())}>
					{t(isFirst ? 'agent.empty.create' : 'agent.empty.reconnect')}
				</Button>
			}
		/>
	)
}

const Waiting = ({ text }: { text: string }) => (
	<div role="status" className="flex items-center justify-center gap-2 text-muted-foreground">
		<Spinner />
		{text}
	</div>
)
