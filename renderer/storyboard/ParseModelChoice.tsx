/*
 * Offers the models for parsing in a select and keeps the pick in the panel state of the node, not
 * in this component. The entries come from two sources that load apart from each other: the
 * routes, and the model options of `useModelOptions`. The refresh button loads both again at the
 * same time.
 */
import { RefreshCw } from 'lucide-react'
import { errorText, type TaskRoute } from '#shared'
import { queryOf, useAnswer } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import { knownName, useLocale } from '../core/locale'
import { isSameModel, loadRunners, modelKey, parseModelKey } from '../nodes/models'
import { useModelOptions } from '../nodes/prompt/useModelOptions'
import { ErrorLine, IconButton, Select } from '../ui'
import { setPanelState, usePanelState } from './parseRun'

const NONE: TaskRoute[] = []

/** Selects the model that parses the screenplay. Without a choice, the default text model does. */
export function ParseModelChoice({ nodeId }: { nodeId: string }) {
	const { t } = useLocale()
	const { data: routes = NONE, error, refetch } = useAnswer(queryOf(ipcClient.routes.list))
	const { options = [], routed, error: providersError } = useModelOptions('Text', 'text')
	const { model } = usePanelState(nodeId)
	const textRoutes = routes.filter(({ task }) => task === 'text')
	// The routed model can be missing from the options. The label below then shows its bare
	// provider and model ids.
	const known = options.find((option) => isSameModel(option, routed))
	// With no routed model, the label tells an empty route list from a filled one. The count is
	// that of all routes, whatever their task.
	const fallback = routed
		? t('parsePanel.defaultModel', {
				provider: knownName(known?.providerName ?? routed.providerId),
				model: known?.label ?? routed.modelId,
			})
		: routes.length > 0
			? t('parsePanel.noTextRoute', { count: routes.length })
			: t('parsePanel.noRoute')
	// The first entry stands for no choice and is selected while `model` is unset. An option that
	// a text route already covers is left out, so that a model with both is listed once, as the
	// route.
	const choices = [
		{ value: '', label: fallback },
		...textRoutes.map(({ task, providerId, modelId }) => ({
			value: modelKey(providerId, modelId),
			label: `${task}: ${providerId} / ${modelId}`,
		})),
		...options
			.filter((option) => !textRoutes.some((route) => isSameModel(option, route)))
			.map(({ key, providerName, label }) => ({ value: key, label: `${knownName(providerName)} · ${label}` })),
	]
	// One line has to do for both sources, so a failure of the routes hides one of the providers.
	const failure = error ? errorText(error) : providersError
	return (
		<>
			<Select
				label={t('parsePanel.model')}
				value={model ? modelKey(model.providerId, model.modelId) : ''}
				options={choices}
				onChange={(value) => setPanelState(nodeId, { model: parseModelKey(value) })}
				className="w-64"
			/>
			<IconButton label={t('parsePanel.refresh')} onClick={() => void Promise.all([refetch(), loadRunners('text')])}>
				<RefreshCw />
			</IconButton>
			{error && (
				<span className="text-muted-foreground text-xs">{t('parsePanel.routes', { count: routes.length })}</span>
			)}
			{failure && <ErrorLine className="text-xs">{failure}</ErrorLine>}
		</>
	)
}
