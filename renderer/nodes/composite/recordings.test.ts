// @vitest-environment jsdom
import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { UpstreamAsset } from '../references/upstreamAssets'
import { findRecordings, loadRecordings, useRecordings } from './recordings'
import { useLengths } from './useLengths'

/**
 * A sound in the table: `spoken` is speech from the start, `own` is a sound of the user's, and
 * `anew` is such a sound in a node that has spoken. A length of 0 stands for one that can't be
 * told.
 */
type Sound = [role: 'spoken' | 'own' | 'anew', seconds: number]

const FOUR_SPOKEN: Sound[] = [5, 5, 5, 5].map((seconds) => ['spoken', seconds])

// Each row ends with the lengths of the sounds that should count as sentences. A song of 90
// seconds over a film of 15 doesn't, yet 7 and 6 seconds over a film of 10 both do, though
// together they outlast it. At 130 seconds in a film of 400, only the sound spoken anew counts.
test.each<[what: string, clips: number[], sounds: Sound[], sentences: number[]]>([
	[
		'recordings, and a song that outlasts the film',
		[5, 5, 5],
		[
			['own', 4],
			['own', 3],
			['own', 90],
		],
		[4, 3],
	],
	['speech, and music that is nearly as long as the film', [15, 15], [...FOUR_SPOKEN, ['own', 28]], []],
	[
		'recordings that take longer than the film, none of them much of it',
		[5, 5],
		[
			['own', 7],
			['own', 6],
		],
		[7, 6],
	],
	['one recording that fills most of the film', [10], [['own', 9]], [9]],
	['an ambience of more than two minutes in a longer film', [400], [['own', 130]], []],
	['a long sentence that was spoken anew', [400], [['anew', 130]], [130]],
	[
		'a sentence spoken anew that fills most of the film',
		[10],
		[
			['spoken', 3],
			['anew', 9],
		],
		[9],
	],
	[
		'a clip whose length nobody can tell',
		[5, 0],
		[
			['own', 100],
			['own', 130],
			['anew', 130],
		],
		[100],
	],
	['a sound whose length nobody can tell', [5], [['own', 0]], []],
	['a sentence spoken anew whose length nobody can tell', [5], [['anew', 0]], [0]],
])('sentences among the own sounds of a film: %s', (_what, clips, sounds, sentences) => {
	const seconds = new Map<string, number>()
	// The number of assets so far serves as id and address, so sounds of equal length, like the
	// four of 5 seconds, stay apart.
	const add = (length: number, asset: Pick<UpstreamAsset, 'kind' | 'isSpoken' | 'ownSound'>): UpstreamAsset => {
		const id = String(seconds.size)
		seconds.set(id, length)
		return { ...asset, id, assetUrl: id, name: id }
	}
	const assets = [
		...clips.map((length) => add(length, { kind: 'video' })),
		...sounds.map(([role, length]) => {
			if (role === 'spoken') return add(length, { kind: 'audio', isSpoken: true })
			return add(length, { kind: 'audio', ownSound: role === 'anew' ? 'sentence' : 'sound' })
		}),
	]
	const found = findRecordings(assets, (url) => seconds.get(url))
	expect(found.map((id) => seconds.get(id))).toEqual(sentences)
})

describe('in a composite', () => {
	/** Replaces the browser's players. The length of a sound or film is in its address. */
	class Sound {
		duration = 0
		onloadedmetadata = () => {}
		/**
		 * The handler is taken when `src` is set, so it has to be assigned first.
		 */
		set src(url: string) {
			this.duration = Number.parseFloat(url)
			queueMicrotask(this.onloadedmetadata)
		}
	}
	beforeEach(() => void vi.stubGlobal('Audio', Sound))
	afterEach(() => void vi.unstubAllGlobals())
	// The first file is the recording `take`, and the other two are the clips of 4 and 5 seconds.
	const [take, ...clips]: UpstreamAsset[] = ['3.wav', '4.mp4', '5.mp4'].map((name) =>
		name.endsWith('wav')
			? { id: name, name, assetUrl: name, kind: 'audio', ownSound: 'sound' }
			: { id: name, name, assetUrl: name, kind: 'video' },
	)

	test('a recording is a sentence, however long a busy computer takes to read the other files', async () => {
		vi.useFakeTimers()
		vi.stubGlobal(
			'Audio',
			class extends Sound {
				override set src(url: string) {
					// Every file takes 2 seconds to answer. Even if the 21 files are read one
					// after another, that is 42 seconds, within the 60 that the fake clock
					// advances.
					setTimeout(() => (super.src = url), 2000)
				}
			},
		)
		// Each scene has an address of its own, so that there are 20 files to read and not one.
		const scenes = Array.from({ length: 20 }, (_, index) => ({
			...clips[0]!,
			id: `${index}`,
			assetUrl: `4.${index}.mp4`,
		}))
		const film = loadRecordings([...scenes, { ...take!, assetUrl: '3.5.wav' }])
		await vi.advanceTimersByTimeAsync(60_000)
		vi.useRealTimers()
		expect((await film).at(-1)).toMatchObject({ isSpoken: true })
	})

	test('a recording stays a sentence while clips change places', async () => {
		const { result, rerender } = renderHook(useRecordings, { initialProps: [...clips, take!] })
		const isSentence = () => result.current.some(({ isSpoken }) => isSpoken)
		await waitFor(() => expect(isSentence()).toBe(true))
		rerender([...clips.toReversed(), take!])
		// Checked without waiting: the recording must not turn into a plain sound even for one
		// render.
		expect(isSentence()).toBe(true)
	})

	test('the lengths stay while clips change places, and are those of what is there', async () => {
		const { result, rerender } = renderHook(useLengths, { initialProps: clips })
		// Lets the microtasks of the stubbed players run, so that the lengths of both clips are
		// known before the recording is added.
		await act(async () => {})
		rerender([...clips, take!])
		// Until the new file is read there are no lengths at all, rather than the old ones. Then
		// the films last 4 + 5 = 9 seconds.
		expect(result.current).toBeUndefined()
		const lengths = { isSpoken: false, films: '0:09', sounds: '0:03' }
		await waitFor(() => expect(result.current).toEqual(lengths))
		rerender([...clips.toReversed(), take!])
		expect(result.current).toEqual(lengths)
	})
})
