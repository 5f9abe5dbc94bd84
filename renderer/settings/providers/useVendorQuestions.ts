import { errorText } from '#shared'
import { recordOf } from '#vendors'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useQuestion } from '../../core/useQuestion'
import type { ModelEntry, ProviderEntry } from '../catalog'
import { worksWithoutKey } from './findProviders'
import { changeModels, changesStored, findProvider, isStored, saveProvider } from './providerList'

export interface VendorAnswer {
	tone: 'ok' | 'warn' | 'error'
	message: string
}

type Question = 'test' | 'pull'

/** Asks the provider whether it can be reached, and for its models; one at a time. */
export function useVendorQuestions(provider: ProviderEntry) {
	const { t } = useLocale()
	const { asking, answer, ask, forget } = useQuestion<Question, VendorAnswer>()

	const answerTo = (request: typeof pull) => async (isOutdated: () => boolean) => {
		try {
			if (!isStored(provider.id)) {
				if (!worksWithoutKey(provider)) throw new Error(t('provider.addCustom.error.apiKeyRequired'))
				await saveProvider(provider)
			}
			await changesStored()
			return await request(provider.id, isOutdated)
		} catch (error) {
			return { tone: 'error', message: errorText(error) } as const
		}
	}

	const test = async (providerId: string): Promise<VendorAnswer> => {
		const result = await ipcClient.providers.testConnection.invoke(providerId)
		if (!result.ok) {
			return { tone: result.reachable === false ? 'error' : 'warn', message: result.error ?? t('provider.test.error') }
		}
		const { latencyMs: latency, modelCount: count } = result
		// Not every vendor tells its models.
		const models = count !== undefined && t('provider.models', { count })
		return { tone: 'ok', message: [t('provider.test.ok', { latency }), models].filter(Boolean).join(' · ') }
	}

	const pull = async (providerId: string, isOutdated: () => boolean): Promise<VendorAnswer> => {
		const offered = await ipcClient.providers.listModels.invoke(providerId)
		let added = 0
		changeModels(providerId, (models) => {
			// The address or the key has changed meanwhile, so other models may be offered.
			if (isOutdated()) return models
			const known = new Map(models.map((model) => [model.id, model]))
			const missing = offered.filter(({ id }) => !known.has(id)).map(newModel)
			added = missing.length
			// Only Ollama's list has `about`. It holds all installed models, so models that are missing there are removed.
			if (recordOf(provider.type).list?.about) {
				return offered.map((model) => ({ ...(known.get(model.id) ?? newModel(model)), caps: model.caps }))
			}
			return added > 0 ? [...models, ...missing] : models
		})
		const count = findProvider(providerId)?.models.length ?? 0
		return { tone: 'ok', message: t('provider.pull.result', { total: offered.length, added, count }) }
	}

	return {
		asking,
		answer,
		test: () => void ask('test', answerTo(test)),
		pull: () => void ask('pull', answerTo(pull)),
		/** Must be called when the key or the address changes. */
		forget,
	}
}

/** A model as it is added to a provider, with limits that suit most models. */
export const newModel = (model: Pick<ModelEntry, 'id' | 'name'> & Required<Pick<ModelEntry, 'caps'>>): ModelEntry => ({
	...model,
	enabled: true,
	maxOutputTokens: 4096,
	maxRefImages: model.caps.includes('Image') ? 1 : undefined,
})
