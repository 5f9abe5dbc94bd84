// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { useCostEstimate } from './useCostEstimate'

test('the price is that of whoever makes it by now', async () => {
	// The handler reads this variable at each call, so a later assignment changes its next answer.
	let costUsd = 1.15
	const main = answerPages({
		jobs: { estimateCost: () => ({ priced: true, modelId: 'm', costUsd, unit: 'second', asOf: '2026-12' }) },
	})
	const quote = renderHook(() => useCostEstimate({ type: 'video_gen', durationSec: 5 })).result
	// The hook lets a request rest for 400 ms before asking, so the price can't be there at once.
	await vi.waitFor(() => expect(quote.current).toMatchObject({ costUsd: 1.15 }))
	costUsd = 0.6
	act(() => main.push('providers:changed'))
	await vi.waitFor(() => expect(quote.current).toMatchObject({ costUsd: 0.6 }))
})
