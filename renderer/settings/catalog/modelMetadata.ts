import { currentModel, recordOf } from '#vendors'
import metadataText from './modelMetadata.json?raw'
import { ProviderCatalog } from './providerCatalog'

/** Facts about a model as a service sells it. Prices are US dollars for a million tokens. */
export interface ModelMetadata {
	contextWindow?: number
	inputPrice?: number
	outputPrice?: number
	reasoning?: boolean
	toolCall?: boolean
	/** The model can read pictures. */
	attachment?: boolean
	name?: string
}

/** `modelMetadata.json` uses short field names, because it holds thousands of models. */
const FIELDS: [field: keyof ModelMetadata, short: string, type: 'number' | 'boolean' | 'string'][] = [
	['contextWindow', 'c', 'number'],
	['inputPrice', 'i', 'number'],
	['outputPrice', 'o', 'number'],
	['reasoning', 'r', 'boolean'],
	['toolCall', 't', 'boolean'],
	['attachment', 'a', 'boolean'],
	['name', 'name', 'string'],
]

/** By service, then by model id. `scripts/make-model-metadata.mjs` makes the table and names its sources. */
export const ModelMetadataTable: Record<string, Record<string, object> | undefined> = JSON.parse(metadataText)

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

const indexKey = (metadataKey: string, modelId: string) => `${metadataKey}::${modelId}`.toLowerCase()

/** Whatever is not of the expected form is passed over. */
export function buildModelMetadataIndex(table: unknown): Map<string, ModelMetadata> {
	const index = new Map<string, ModelMetadata>()
	for (const [metadataKey, models] of Object.entries(isRecord(table) ? table : {})) {
		for (const [modelId, facts] of Object.entries(isRecord(models) ? models : {})) {
			if (isRecord(facts)) index.set(indexKey(metadataKey, modelId), readFacts(facts))
		}
	}
	return index
}

const readFacts = (facts: Record<string, unknown>): ModelMetadata =>
	Object.fromEntries(
		FIELDS.map(([field, short, type]) => [field, facts[field in facts ? field : short], type] as const)
			.filter(([, value, type]) => typeof value === type)
			.map(([field, value]) => [field, value]),
	)

const MODEL_METADATA_INDEX = buildModelMetadataIndex(ModelMetadataTable)

/** Providers that are missing in `ModelMetadataTable`. */
const WITHOUT_METADATA = new Set(
	(
		'cherryin ovms ocoolai alayanew dmxapi aionly burncloud tokenflux cephalon lanyun ph8 sophnet ppio new-api ollama ' +
		'azure-openai vertexai github copilot agnes fal baichuan yi infini hyperbolic jina xirang hunyuan tencent-cloud-ti ' +
		'baidu-cloud gpustack voyageai gateway doubao-web yuanbao-web qwen-web chatgpt-web'
	).split(' '),
)

const OTHER_METADATA_KEYS: Record<string, string | undefined> = {
	gemini: 'google',
	moonshot: 'moonshotai',
	zhipu: 'zhipuai',
	zai: 'zhipuai',
	qiniu: 'qiniu-ai',
	'aws-bedrock': 'amazon-bedrock',
	dashscope: 'alibaba',
	doubao: 'volcengine',
	together: 'togetherai',
	fireworks: 'fireworks-ai',
	grok: 'xai',
	'minimax-global': 'minimax',
	mimo: 'xiaomi',
	silicon: 'siliconflow',
	'llmgateway-providers': 'llmgateway',
	'minimax-cn': 'minimax-cn-coding-plan',
	'umans-ai': 'umans-ai-coding-plan',
	'wafer-ai': 'wafer.ai',
}

/** The name under which a provider is looked up in `ModelMetadataTable`, by provider id. */
const MetadataKeyMap: ReadonlyMap<string, string> = new Map(
	ProviderCatalog.filter(({ id }) => !WITHOUT_METADATA.has(id)).map(({ id }) => [id, OTHER_METADATA_KEYS[id] ?? id]),
)

const metadataKeyOf = (providerId: string) => MetadataKeyMap.get(providerId.toLowerCase())

export function lookupModelMetadata(providerId: string, modelId: string): ModelMetadata | undefined {
	const metadataKey = metadataKeyOf(providerId)
	return metadataKey && modelId ? MODEL_METADATA_INDEX.get(indexKey(metadataKey, modelId)) : undefined
}

/**
 * The models that the provider is known to offer: those of its vendor record, then those of the table. Retired models
 * are left out.
 */
export function knownModelIds(providerId: string): string[] {
	const ofRecord = recordOf(providerId).models.map(({ id }) => id)
	const ofTable = Object.keys(ModelMetadataTable[metadataKeyOf(providerId) ?? ''] ?? {})
	const isCurrent = (id: string) => currentModel({ type: providerId }, id) === id
	return [...new Set([...ofRecord, ...ofTable.sort((a, b) => a.localeCompare(b))])].filter(isCurrent)
}

/** Sorts ids that look newer first: those with "latest", then those whose first number is higher. */
export function orderModelSuggestions(a: string, b: string): number {
	const isLatest = (id: string) => Number(/latest/i.test(id))
	const firstNumber = (id: string) => Number(/\d+/.exec(id)?.[0] ?? 0)
	return isLatest(b) - isLatest(a) || firstNumber(b) - firstNumber(a) || b.localeCompare(a)
}

export const formatContextWindow = (tokens: number): string =>
	tokens >= 1000 ? `${Math.round(tokens / 1000)}K` : String(tokens)
