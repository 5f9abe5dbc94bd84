// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { StylePreset } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { ipcClient } from '../ipcClient'
import { queryOf, useAnswer } from '.'

/**
 * Only what the test reads is filled in, hence the cast.
 */
const style = (name: string) => ({ id: name, name }) as StylePreset

test('whatever shows an answer follows the push events that outdate it, and no late answer covers a newer one', async () => {
	// Keeps the resolver of each request in the order of asking, so that the test can answer the
	// second before the first.
	const answers: ((styles: StylePreset[]) => void)[] = []
	const main = answerPages({ styles: { list: () => new Promise((answer) => answers.push(answer)) } })
	const shown = renderHook(() => useAnswer(queryOf(ipcClient.styles.list)).data?.map(({ name }) => name))
	// Has the same key as the hook above, so the two share one request: the count below is 1, not
	// 2.
	const other = renderHook(() => useAnswer(queryOf(ipcClient.styles.list)).data?.length)
	const asked = (times: number) => vi.waitFor(() => expect(answers).toHaveLength(times))
	await asked(1)

	// `OUTDATED` doesn't list the styles under this event, so only the next push may ask again.
	act(() => main.push('providers:changed'))
	act(() => main.push('styles:changed'))
	await asked(2)
	act(() => answers[1]!([style('noir'), style('neon')]))
	await vi.waitFor(() => expect(shown.result.current).toEqual(['noir', 'neon']))
	// This request was cancelled by the push, so its late answer must not replace the two newer
	// styles.
	await act(async () => answers[0]!([style('old')]))
	expect([shown.result.current, other.result.current]).toEqual([['noir', 'neon'], 2])

	// One hook is still mounted, so the push listeners must stay and a third request follows.
	other.unmount()
	act(() => main.push('styles:changed'))
	await asked(3)
	shown.unmount()
	// With the last hook gone, nobody listens any more and the count stays at 3.
	act(() => main.push('styles:changed'))
	expect(answers).toHaveLength(3)
})
