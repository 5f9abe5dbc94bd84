import { RefreshCw } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import { errorText, type TaskRoute } from '#shared'
import { ipcClient } from '../core/ipcClient'
import { useLocale } from '../core/locale'
import { isSameModel, loadRunners, modelKey, parseModelKey } from '../nodes/models'
import { useModelOptions } from '../nodes/prompt/useModelOptions'
import { ErrorLine, IconButton, Select } from '../ui'
import { setPanelState, usePanelState } from './parseRun'

/** Who reads the screenplay: whoever serves texts, unless somebody is chosen. */
export function ParseModelChoice({ nodeId }: { nodeId: string }) {
	const { t } = useLocale()
	const { routes, error, reload } = useRoutes()
	const { options = [], routed, error: providersError } = useModelOptions('Text', 'text')
	const { model } = usePanelState(nodeId)
	const textRoutes = routes.filter(({ task }) => task === 'text')
	const known = options.find((option) => isSameModel(option, routed))
	const fallback = routed
		? t('parsePanel.defaultModel', {
				provider: known?.providerName ?? routed.providerId,
				model: known?.label ?? routed.modelId,
			})
		: routes.length > 0
			? t('parsePanel.noTextRoute', { count: routes.length })
			: t('parsePanel.noRoute')
	const choices = [
		{ value: '', label: fallback },
		...textRoutes.map(({ task, providerId, modelId }) => ({
			value: modelKey(providerId, modelId),
			label: `${task}: ${providerId} / ${modelId}`,
		})),
		...options
			.filter((option) => !textRoutes.some((route) => isSameModel(option, route)))
			.map(({ key, providerName, label }) => ({ value: key, label: `${providerName} · ${label}` })),
	]
	const failure = error ?? providersError
	return (
		<>
			<Select
				label={t('parsePanel.model')}
				value={model ? modelKey(model.providerId, model.modelId) : ''}
				options={choices}
				onChange={(value) => setPanelState(nodeId, { model: parseModelKey(value) })}
				className="w-64"
			/>
			<IconButton label={t('parsePanel.refresh')} onClick={reload}>
				<RefreshCw />
			</IconButton>
			{error && (
				<span className="text-muted-foreground text-xs">{t('parsePanel.routes', { count: routes.length })}</span>
			)}
			{failure && <ErrorLine className="text-xs">{failure}</ErrorLine>}
		</>
	)
}

/** The routes as the settings have them: those are another window, so people come back to this one. */
function useRoutes() {
	const [routes, setRoutes] = useState<TaskRoute[]>([])
	const [error, setError] = useState<string>()
	const load = useCallback(async () => {
		setError(undefined)
		try {
			setRoutes(await ipcClient.routes.list.invoke())
		} catch (failure) {
			setError(errorText(failure))
		}
	}, [])
	useEffect(() => {
		void load()
		window.addEventListener('focus', load)
		return () => window.removeEventListener('focus', load)
	}, [load])
	return { routes, error, reload: () => void Promise.all([load(), loadRunners('text')]) }
}
