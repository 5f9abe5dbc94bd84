/*
 * Checks that outdated model names are resolved both for an order about to be sent and for stored
 * routes. The providers are written first, because a model of an unknown provider would keep its
 * name.
 */
import { writeFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { providersFile } from '../../core/paths'
import { findServing } from './findServing'
import { listRoutes, setRoute } from './routes'

const VEO = 'veo-3.1-generate-preview'
const OMNI = 'gemini-omni-1.2-flash'
const KLING = 'fal-ai/kling-video'

test('a model that is gone leads to what took its place, or to whoever does the task', async () => {
	const key = { apiKeyEnc: Buffer.from('sk').toString('base64'), encrypted: false }
	const providers = [
		{ id: 'own', type: 'gemini', ...key },
		{ id: 'clips', type: 'fal', ...key },
		{ id: 'relay', type: 'gemini', apiHost: 'https://relay', ...key },
	]
	writeFileSync(providersFile, JSON.stringify(providers))
	const film = async (providerId: string, modelId: string) => {
		// The empty list marks an order still to be sent. Without it, `findServing` would skip the
		// lookup of current names.
		const { context: _, ...serving } = await findServing('text-to-video', { providerId, modelId }, 'words', [])
		return serving
	}
	expect(await film('own', VEO)).toEqual({ providerId: 'own', modelId: OMNI })
	// With a host of its own, the relay keeps the old name.
	expect(await film('relay', VEO)).toEqual({ providerId: 'relay', modelId: VEO })
	// Without a successor the whole choice is dropped, so even the provider changes.
	expect(await film('clips', KLING)).toEqual({ providerId: 'own', modelId: OMNI })

	await setRoute({ task: 'text-to-video', providerId: 'own', modelId: VEO })
	await setRoute({ task: 'image-to-video', providerId: 'clips', modelId: KLING })
	// The second route is left out, because its model has no successor.
	expect(await listRoutes()).toEqual([{ task: 'text-to-video', providerId: 'own', modelId: OMNI }])
})
