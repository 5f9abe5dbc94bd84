// @vitest-environment jsdom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { answerPages } from '../../tests/answerPages'
import { useBatchEstimate } from './useBatchEstimate'

// The films cost 5 + 4 + 5 = 14. The four pictures cost 4 × 0.1, plus 0.01 for each of their 7
// references, which makes 0.47. The sum is compared loosely because it is a floating-point number.
test('a batch costs what its films are long, and what its pictures are made after', async () => {
	answerPages({
		jobs: {
			estimateCost({ type, durationSec = 0, refAssetUrls = [] }) {
				const costUsd = type === 'video_gen' ? durationSec : 0.1 + refAssetUrls.length * 0.01
				return { priced: true, modelId: 'm', costUsd, unit: 'image', asOf: '2026-12' }
			},
		},
	})
	const { result } = renderHook(() => useBatchEstimate({ seconds: [5, 4, 5], references: [0, 3, 3, 1] }))
	await waitFor(() => expect(result.current?.usd).toBeCloseTo(14.47))
})

// The mock returns the request's type as `providerId`, so `makers` also shows that films are
// listed before pictures. Without any price, `usd` is `undefined` rather than 0.
test('who makes the films and the pictures is known, also where no price is', async () => {
	answerPages({
		jobs: { estimateCost: ({ type }) => ({ priced: false, providerId: type, modelId: 'm', reason: 'unknown-model' }) },
	})
	const { result } = renderHook(() => useBatchEstimate({ seconds: [7], references: [0] }))
	const makers = ['video_gen', 'image_gen'].map((providerId) => ({ providerId, modelId: 'm' }))
	await waitFor(() => expect(result.current).toMatchObject({ usd: undefined, makers }))
})
