/*
 * Shows a row for each entry of the task catalog, and stores or clears the route that a row asks
 * for. Providers and routes are read here and handed down, while the rows only report what the
 * user wants. Changes from all rows run through one action, so a failure of any of them appears in
 * the one line above the card.
 */
import { errorText } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { Card, ErrorLine } from '../../ui'
import { SettingsPage } from '../../ui/SettingsPage'
import { TaskCatalog } from '../catalog'
import { useProviders } from '../providers/providerList'
import { TaskRouteRow } from './TaskRouteRow'

/** Which model each task is given to. */
export function RoutingPanel() {
	const { t } = useLocale()
	// Empty until the stored providers are known. The card waits for that, or each row would say
	// that no model is available.
	const { providers, error } = useProviders()
	const routes = useAnswer(queryOf(ipcClient.routes.list))
	const updating = useAction(async (change: () => Promise<unknown>) => void (await change()))
	// Only one failure is shown: that of a change comes before that of reading the routes, and the
	// provider list's comes last.
	const failure = updating.error || (routes.error && errorText(routes.error)) || error

	return (
		<SettingsPage title={t('routing.title')}>
			{failure && <ErrorLine boxed>{failure}</ErrorLine>}
			{providers.length > 0 && (
				<Card className="divide-y">
					{TaskCatalog.map((entry) => (
						<TaskRouteRow
							key={entry.task}
							entry={entry}
							providers={providers}
							current={routes.data?.find(({ task }) => task === entry.task)}
							onSetRoute={(route) => updating.run(() => ipcClient.routes.set.invoke(route))}
							onClearRoute={(task) => updating.run(() => ipcClient.routes.clear.invoke({ task }))}
						/>
					))}
				</Card>
			)}
		</SettingsPage>
	)
}
