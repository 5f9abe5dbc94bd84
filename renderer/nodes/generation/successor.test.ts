// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { type CanvasNode, reasonText } from '#shared'
import { type KnownProvider, useRunners } from '../models'
import { successorIn } from './successor'

/**
 * The fallback that each row passes to `successorIn`, with the row's own `type` added.
 */
const H3 = { providerId: 'mm', modelId: 'MiniMax-H3' }
/**
 * The `providerGone` rows count on this `providerId`: the error that names `other2` concerns this
 * node, while the one that names `lips` must give no successor.
 */
const film = { id: 'film', type: 'video', data: { providerId: 'other2', model: 'old' } } as Partial<CanvasNode>

// Each row holds its title, the stored error, the fallback's `type` and the expected model, where
// `undefined` means that the node gets no new model.
test.each([
	[
		'its model has gone',
		reasonText('modelGone', { provider: 'Other', model: 'old', successor: 'new' }),
		'minimax',
		'new',
	],
	['its provider was deleted', reasonText('providerGone', { provider: 'other2' }), 'minimax', 'MiniMax-H3'],
	[
		'new nodes would get one that was deleted too',
		reasonText('providerGone', { provider: 'other2' }),
		undefined,
		undefined,
	],
	['it was somebody else', reasonText('providerGone', { provider: 'lips' }), 'minimax', undefined],
	[
		'its provider was deleted and added again',
		reasonText('providerGone', { provider: 'other2' }),
		'minimax',
		undefined,
	],
])('what a node goes on with where %s', (what, error, type, modelId) => {
	// The row's title decides the setup: only one that ends with "again" puts `other2` back into
	// the store, so rewording it would change the case.
	const again = { id: 'other2' } as KnownProvider
	useRunners.setState({ providers: what.endsWith('again') ? [again] : [] })
	const successor = successorIn(error, film as CanvasNode, { ...H3, type })
	expect(successor?.modelId).toBe(modelId)
	if (successor) expect(successor.providerId).toBe(modelId === 'new' ? 'other2' : 'mm')
})
