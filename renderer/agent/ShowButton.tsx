import { useLocale } from '../core/locale'
import { Button } from '../ui'

/** Leads to what the agent waits for. */
export const ShowButton = ({ onClick }: { onClick(): void }) => (
	<Button size="sm" onClick={onClick}>
		{useLocale().t('agent.waits.show')}
	</Button>
)
