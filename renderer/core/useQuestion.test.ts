// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useQuestion } from './useQuestion'

test('an answer about what has been changed since is never shown, also when it comes last', async () => {
	const answers: ((answer: string) => void)[] = []
	const find = () => new Promise<string>((resolve) => answers.push(resolve))
	const { result } = renderHook(() => useQuestion<string, string>())
	// `act` is given a function that doesn't wait for `ask`, because the question stays open until
	// the test itself calls its resolver.
	const ask = () => act(async () => void result.current.ask('test', find))
	await ask()
	await ask()
	// The second `ask` returned before calling `find`, because the first question was still open.
	expect(answers).toHaveLength(1)

	await act(async () => result.current.forget())
	expect(result.current.asking).toBeUndefined()
	await ask()
	await act(async () => answers[1]!('the new key'))
	// The newer answer has already cleared `open`, so the older question no longer finds its own
	// symbol there and is dropped.
	await act(async () => answers[0]!('the old key'))
	expect(result.current).toMatchObject({ answer: 'the new key' })
})
