// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { createElement, type ReactNode } from 'react'
import { expect, test } from 'vitest'
import { buildOutlineTree, buildScriptOutline, type CanvasNode, type ParsedScene } from '#shared'
import { compositeAssets } from '../../nodes/composite/compositeInputs'
import { ShotProductionContext } from './useCanvasShotProduction'
import { useShotFilms } from './useShotFilms'

/**
 * Takes the value's type from the provider's props, so the interface needn't be exported.
 * `NonNullable` drops the `undefined` that the context also allows.
 */
type Production = NonNullable<Parameters<typeof ShotProductionContext>[0]['value']>

/** Two seasons with two episodes each. Each episode has one scene, and the last one has no films. */
const scenes = [0, 1, 2, 3].map((index) => ({ index, epIndex: index, heading: '', beats: [], shots: [] as never[] }))
/**
 * The titles repeat on purpose, so a title alone can't tell which episode is meant. A binding to
 * `第一集` fits the episodes 0 and 2, and the key has to decide between them.
 */
const titles = ['第一集', '第二集', '第一集', '第二集']
const parsed = { title: '', scenes: scenes as unknown as ParsedScene[] }
const episodes = titles.map((title, index) => ({ index, title }))
const roots = buildOutlineTree(buildScriptOutline({ ...parsed, episodes }, {}))
/**
 * The key has to equal what `frameKey` returns for `FILM_SLOT`, or the hook finds no film. Shot 3
 * has no frames, so it is the one that counts as missing whenever a node shows the whole
 * screenplay.
 */
const shots = scenes.map(({ index }) => ({
	...{ id: `${index}`, scene: `S0${index + 1}`, frames: index < 3 ? { [`${index}:-1`]: `${index}.mp4` } : {} },
}))

test.each<[string, [key?: string, title?: string][], films: string[], missing: number]>([
	['one that is bound to nothing lends all', [[]], ['0', '1', '2'], 1],
	['one that is bound to an episode lends its films alone', [['ep-1', '第二集']], ['1'], 0],
	['an episode of another season has the same title', [['ep-2', '第一集']], ['2'], 0],
	['another episode was put before it', [['ep-0', '第二集']], ['1'], 0],
	['its episode is gone', [['ep-1', 'Pilot']], ['0', '1', '2'], 1],
	[
		'two lend theirs in the order of their wires',
		[
			['ep-2', '第一集'],
			['ep-0', '第一集'],
		],
		['2', '0'],
		0,
	],
	['two with the same films lend them once', [['ep-1', '第二集'], []], ['1', '0', '2'], 1],
])('%s', (_what, bindings, films, missing) => {
	// An empty binding `[]` leaves both fields `undefined`, which makes the node unbound. In the
	// last case the first node takes shot 1, and the unbound one gets what is left, the shots 0, 2
	// and 3. That gives the films 1, 0, 2 and one missing.
	const boards = bindings.map(([scopeKey, scopeTitle], index) => {
		return { id: `board-${index}`, type: 'script', data: { scopeKey, scopeTitle } } as unknown as CanvasNode
	})
	// Has just the three fields that `useShotFilms` reads, hence the cast. If the hook reads
	// another one, it must be added here.
	const value = { production: { decoratedSource: shots }, ratio: '9:16', roots } as unknown as Production
	const wrapper = ({ children }: { children: ReactNode }) => createElement(ShotProductionContext, { value }, children)
	const lent = renderHook(() => useShotFilms(boards), { wrapper }).result.current
	// Goes through `compositeAssets`, so that the test also covers how the map, keyed by node id,
	// is joined in the order of the nodes.
	expect(compositeAssets(boards, lent.films).map(({ assetUrl }) => assetUrl)).toEqual(
		films.map((name) => `${name}.mp4`),
	)
	expect(lent.missing).toBe(missing)
})
