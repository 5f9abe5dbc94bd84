import { recordOf } from '#vendors'
import type { TextKey } from '../../core/locale'
import { catalogModel } from '../../nodes/models'
import type { ModelEntry } from './providerEntry'

interface CustomProviderType {
	value: string
	labelKey: TextKey
	/** Where the vendor is found, and what it makes: nobody knows these by heart. */
	preset?: { apiHost: string; models: ModelEntry[] }
}

const film = (id: string, name: string): ModelEntry => catalogModel(id, name, ['Video'])

/** What a provider of one's own can speak. */
export const CUSTOM_PROVIDER_TYPES: CustomProviderType[] = [
	{ value: 'openai', labelKey: 'provider.type.openai' },
	{ value: 'anthropic', labelKey: 'provider.type.anthropic' },
	{ value: 'gemini', labelKey: 'provider.type.gemini' },
	{ value: 'ollama', labelKey: 'provider.type.ollama' },
	{ value: 'minimax', labelKey: 'provider.type.minimax' },
	{ value: 'doubao', labelKey: 'provider.type.doubao' },
	{ value: 'agnes', labelKey: 'provider.type.agnes' },
	{ value: 'fal', labelKey: 'provider.type.fal' },
	{
		value: 'dashscope',
		labelKey: 'provider.type.dashscope',
		preset: {
			apiHost: recordOf('dashscope').host!,
			models: [
				film('happyhorse-1.1-t2v', 'HappyHorse 1.1'),
				film('happyhorse-1.1-i2v', 'HappyHorse 1.1 · Image'),
				film('happyhorse-1.1-r2v', 'HappyHorse 1.1 · References'),
			],
		},
	},
	{
		value: 'vidu',
		labelKey: 'provider.type.vidu',
		preset: { apiHost: recordOf('vidu').host!, models: [film('viduq3-pro', 'Vidu Q3 Pro')] },
	},
	{
		value: 'zhipu',
		labelKey: 'provider.type.zhipu',
		preset: { apiHost: recordOf('zhipu').host!, models: [film('cogvideox-3', 'CogVideoX-3')] },
	},
	{ value: 'custom', labelKey: 'provider.type.custom' },
]

export const customPresetOf = (type: string): CustomProviderType['preset'] =>
	CUSTOM_PROVIDER_TYPES.find(({ value }) => value === type)?.preset
