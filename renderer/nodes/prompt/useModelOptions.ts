import { useEffect, useMemo, useState } from 'react'
import { type AiTask, canMake, type ModelCapability, type ProviderView } from '#shared'
import { ipcClient } from '../../app/ipcClient'
import { onPush } from '../../app/pageBridge'
import { type ModelKey, type ModelRef, modelKey } from '../models'

export interface ModelOption extends ModelRef {
	key: ModelKey
	providerName: string
	label: string
}

interface ModelOptions {
	/** Absent until the answer is there. */
	options?: ModelOption[]
	/** A provider that has such a model and a key, but is switched off. */
	switchedOff?: string
	error?: string
	/** Who runs what has no model of its own. */
	routed?: ModelRef
}

/** The models that can be chosen for a capability, kept up to date with the settings. */
export function useModelOptions(capability: ModelCapability, task: AiTask | undefined): ModelOptions {
	const [answer, setAnswer] = useState<{ providers?: ProviderView[]; error?: string; routed?: ModelRef }>({})

	useEffect(() => {
		let isGone = false
		const load = async () => {
			const [providers, routed] = await Promise.allSettled([
				ipcClient.providers.list.invoke(),
				task ? ipcClient.routes.resolve.invoke(task) : undefined,
			])
			if (isGone) return
			setAnswer({
				...(providers.status === 'fulfilled' ? { providers: providers.value } : { error: providers.reason.message }),
				routed: routed.status === 'fulfilled' ? routed.value : undefined,
			})
		}
		void load()
		const stopPush = onPush('providers:changed', load)
		// Routes are changed in another window.
		window.addEventListener('focus', load)
		return () => {
			isGone = true
			stopPush()
			window.removeEventListener('focus', load)
		}
	}, [task])

	return useMemo(() => {
		const { providers, routed, error } = answer
		const capable = providers?.flatMap((provider) => {
			const models = provider.models.filter((model) => canMake(model, capability))
			return models.length > 0 ? [{ ...provider, models }] : []
		})
		const routedModel = providers
			?.find(({ id }) => id === routed?.providerId)
			?.models.find(({ modelId }) => modelId === routed?.modelId)
		return {
			error,
			// A service that has no such model is asked for its first one, which nobody would choose.
			routed: routedModel && !canMake(routedModel, capability) ? undefined : routed,
			options: capable?.filter(({ enabled }) => enabled).flatMap(toOptions),
			switchedOff: capable?.find(({ enabled, hasKey }) => !enabled && hasKey)?.name,
		}
	}, [answer, capability])
}

const toOptions = ({ id, name, models }: ProviderView): ModelOption[] =>
	models.map((model) => ({
		key: modelKey(id, model.modelId),
		providerId: id,
		providerName: name,
		modelId: model.modelId,
		label: model.name || model.modelId,
	}))
