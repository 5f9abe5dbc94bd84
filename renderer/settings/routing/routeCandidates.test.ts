/*
 * Checks which models are offered for a task, with providers that differ in key, switch, type and
 * tasks but share one list of models.
 */
import { expect, test } from 'vitest'
import { type ModelEntry, ProviderCatalog, type ProviderEntry, TASK_BY_ID } from '../catalog'
import { routeCandidates } from './routeCandidates'

/**
 * For pictures only `painter` should remain: `reader` also has `Text`, `off` is disabled, and
 * `writer` lacks `Image`.
 */
const models: ModelEntry[] = [
	{ id: 'reader', caps: ['Text', 'Image'] },
	{ id: 'painter', caps: ['Image'] },
	{ id: 'off', caps: ['Image'], enabled: false },
	{ id: 'writer', caps: ['Text'] },
]
/**
 * `state` comes last so that it overrides the catalog entry. Cases that leave out `enabled` or
 * `hasKey` rely on the first entry not setting them.
 */
const provider = (id: string, state: Partial<ProviderEntry>) => ({ ...ProviderCatalog[0]!, id, models, ...state })

test('models come from providers that are on, with a key or without need for one; chat models only read pictures', () => {
	const providers = [
		provider('no-key', { enabled: true }),
		provider('key', { hasKey: true, enabled: true }),
		provider('switched-off', { hasKey: true }),
		provider('local', { type: 'ollama', enabled: true }),
		provider('unused', { type: 'ollama' }),
		provider('writers', { hasKey: true, enabled: true, tasks: ['text'] }),
	]
	// `writers` has a key and is on, but is left out because its `tasks` name only text.
	const shown = routeCandidates(providers, TASK_BY_ID.get('text-to-image')!)
	expect(shown.map(({ providerId, modelId }) => `${providerId} ${modelId}`)).toEqual(['key painter', 'local painter'])
	expect(routeCandidates(providers, TASK_BY_ID.get('text-to-music')!)).toEqual([])
})
