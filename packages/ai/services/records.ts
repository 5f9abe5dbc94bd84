/*
 * Builds the records of providers that speak another vendor's API, keyed by provider id instead of
 * vendor type. `service` takes the facts in which the services differ and adds what they share:
 * the adapter type `openai`, the model list and the chat habits. MiniMax Global instead spreads
 * the existing MiniMax record and overrides its name, tile and addresses, so models and defaults
 * stay those of `minimaxRecord`. `RECORDS` merges the result, where `ownRecordOf` can find a
 * service by the host of its address even if the provider's type is `openai`.
 */
import { minimaxRecord } from '../minimax/record'
import { openAiList } from '../modelLists'
import {
	type ChatHabits,
	chatHabits,
	defaults,
	type ModelRecord,
	model,
	TEXT,
	type VendorRecord,
	VISION,
} from '../vendorRecord'

/**
 * The picked fields reach the record unchanged. `text` and `leastThinking` don't exist in a
 * `VendorRecord`, so `service` takes them out and turns them into `defaults` and `chat`.
 */
interface Facts
	extends Pick<
		VendorRecord,
		'name' | 'chineseName' | 'promptLanguage' | 'tile' | 'anthropicHost' | 'host' | 'keyPage' | 'retired'
	> {
	/**
	 * Becomes the default for `Text`. The other capabilities stay `undefined`, so
	 * `defaultModelFor` finds no picture or film model for these services.
	 */
	text: string
	/**
	 * `text`, `successors` and the replacements in `retired` name entries of this list as plain
	 * strings, which the compiler doesn't compare. Rename them together.
	 */
	models: ModelRecord[]
	/**
	 * Gets the model's id, because models of one vendor can differ: `kimi-k3` yields no fields,
	 * `kimi-k3.1-pro` does too, since the pattern has no end anchor.
	 */
	leastThinking: ChatHabits['leastThinking']
}

/** The record of a service with OpenAI's API that is only used for texts. */
const service = ({ text, leastThinking, ...facts }: Facts): VendorRecord => ({
	...facts,
	chat: chatHabits(leastThinking),
	type: 'openai',
	list: openAiList,
	signs: {},
	defaults: defaults({ Text: text }),
	newest: {},
})

/**
 * One object shared by all calls that return it, so a caller must copy its fields and not change
 * it.
 */
const switchedOff = { thinking: { type: 'disabled' } }

/** The records of services that offer another vendor's API, by provider id. */
export const SERVICE_RECORDS: Readonly<Record<string, VendorRecord>> = {
	// MiniMax outside China, which needs keys of its own.
	'minimax-global': {
		...minimaxRecord,
		name: 'MiniMax Global',
		tile: { letters: 'MG', color: '#f23f5d' },
		anthropicHost: 'https://api.minimax.io/anthropic',
		host: 'https://api.minimax.io/v1',
		keyPage: 'https://platform.minimax.io/user-center/basic-information/interface-key',
	},
	deepseek: service({
		name: 'DeepSeek',
		chineseName: undefined,
		promptLanguage: 'zh',
		tile: { letters: 'DS', color: '#4d6bfe' },
		anthropicHost: 'https://api.deepseek.com/anthropic',
		host: 'https://api.deepseek.com',
		keyPage: 'https://platform.deepseek.com/api_keys',
		text: 'deepseek-flash',
		models: [
			model('deepseek-flash', 'DeepSeek Flash', TEXT, { successors: ['deepseek-v4-pro'] }),
			model('deepseek-v4-pro', 'DeepSeek V4 Pro', TEXT, { successors: ['deepseek-flash'] }),
		],
		retired: [[/^deepseek-(chat|reasoner)$/, 'deepseek-flash']],
		// Ignores the model's id, so both DeepSeek models get the same field.
		leastThinking: () => switchedOff,
	}),
	moonshot: service({
		name: 'Moonshot (Kimi)',
		chineseName: '月之暗面（Kimi）',
		promptLanguage: 'zh',
		tile: { letters: 'MO', color: '#16191e' },
		anthropicHost: 'https://api.moonshot.cn/anthropic',
		host: 'https://api.moonshot.cn/v1',
		keyPage: 'https://platform.moonshot.cn/console/api-keys',
		text: 'kimi-k3',
		models: [
			model('kimi-k3', 'Kimi K3', VISION, { successors: ['kimi-k3.1-pro'] }),
			model('kimi-k3.1-pro', 'Kimi K3.1 Pro', VISION, { successors: ['kimi-k3'] }),
		],
		retired: [['kimi-k2-thinking', 'kimi-k3']],
		// Kimi K3 always thinks.
		leastThinking: (model) => (/^kimi-k3/.test(model) ? {} : switchedOff),
	}),
	groq: service({
		name: 'Groq',
		chineseName: undefined,
		promptLanguage: 'en',
		tile: { letters: 'GQ', color: '#f55036' },
		anthropicHost: undefined,
		host: 'https://api.groq.com/openai/v1',
		keyPage: 'https://console.groq.com/keys',
		text: 'openai/gpt-oss-120b',
		models: [
			model('openai/gpt-oss-120b', 'GPT-OSS 120B', TEXT, { successors: ['openai/gpt-oss-20b'] }),
			model('openai/gpt-oss-20b', 'GPT-OSS 20B', TEXT, { successors: ['openai/gpt-oss-120b'] }),
			model('qwen/qwen3.8-27b', 'Qwen3.8 27B', TEXT),
		],
		retired: [
			['llama-3.3-70b-versatile', 'openai/gpt-oss-120b'],
			['llama-3.1-8b-instant', 'openai/gpt-oss-20b'],
			['qwen/qwen3-32b', 'qwen/qwen3.8-27b'],
			['whisper-large-v3', undefined],
		],
		// An empty object adds no field, so a request to Groq has no setting for less thinking.
		leastThinking: () => ({}),
	}),
	mistral: service({
		name: 'Mistral AI',
		chineseName: undefined,
		promptLanguage: 'en',
		tile: { letters: 'MI', color: '#fa520f' },
		anthropicHost: undefined,
		host: 'https://api.mistral.ai/v1',
		keyPage: 'https://console.mistral.ai/api-keys',
		text: 'mistral-medium-latest',
		models: [
			model('mistral-large-latest', 'Mistral Large', VISION),
			model('mistral-medium-latest', 'Mistral Medium', VISION),
			model('mistral-small-latest', 'Mistral Small', VISION),
			model('codestral-latest', 'Codestral', TEXT),
		],
		retired: [['pixtral-large-latest', 'mistral-medium-latest']],
		// Empty for all Mistral models, as for Groq.
		leastThinking: () => ({}),
	}),
}
