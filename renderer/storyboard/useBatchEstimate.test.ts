// @vitest-environment jsdom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { answerPages } from '../../tests/answerPages'
import { useBatchEstimate } from './useBatchEstimate'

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
