import { useLocale } from '../core/locale'
import { Button } from '../ui'

/** Leads to the question that the agent has asked. */
export const ShowButton = ({ onClick }: { onClick(): void }) => (
	<Button size="sm" onClick={onClick}>
		{useLocale().t('agent.waits.show')}
	</Button>
)
