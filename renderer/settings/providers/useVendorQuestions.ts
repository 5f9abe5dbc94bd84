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
			// Another address may have others.
			if (isOutdated()) return models
			const known = new Map(models.map((model) => [model.id, model]))
			const missing = offered.filter(({ id }) => !known.has(id)).map(newModel)
			added = missing.length
			// What its owner has taken away there can't be asked any more.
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
		/** For who changes the key or the address. */
		forget,
	}
}

/** As it is added to a list: with limits that suit most. */
export const newModel = (model: Pick<ModelEntry, 'id' | 'name'> & Required<Pick<ModelEntry, 'caps'>>): ModelEntry => ({
	...model,
	enabled: true,
	maxOutputTokens: 4096,
	maxRefImages: model.caps.includes('Image') ? 1 : undefined,
})
