/*
 * Exercises the package's entry with made-up vendors and generators instead of network calls. It
 * covers how contributed adapters enter and leave the catalog, how credentials are kept out of
 * errors, how an image call is made to look like a task, how single pictures are merged into one
 * result, and which model takes over for a given input. The catalog is shared by the whole module,
 * so tests that register vendors take them out again.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { Failure, reason, withDetail } from '#shared'
import {
	type Given,
	type ImageAdapter,
	imageAdapterFor,
	lipsyncAdapterFor,
	modelTaking,
	registerVendorAdapters,
	repeatSingles,
	TemporaryError,
	unregisterVendorAdapters,
	VendorRefusal,
	vendorsForKind,
	videoAdapterFor,
	visionTextAdapterFor,
	wrapImageAsAsync,
} from '.'

const context = (type: string) => ({ providerId: 'p1', type, apiKey: '' })

describe('contributed vendors', () => {
	const image: ImageAdapter = { generate: async () => ({ bytes: new Uint8Array(), mimeType: 'image/png' }) }
	// `gemini` is in the catalog already and `painter` is not, so both replacing and adding are
	// covered.
	const contribution = { gemini: { image: () => image }, painter: { image: () => image } }
	// Runs after the second test as well, which has removed the contribution itself: removing it
	// twice does no harm.
	afterEach(() => unregisterVendorAdapters(contribution))

	test('join the catalog at its end and take the place of its factories', () => {
		registerVendorAdapters(contribution)
		expect(imageAdapterFor(context('gemini'), 'm')).toBe(image)
		// A Map keeps the order of insertion, so a new type lands last, while `gemini` keeps its
		// place when its adapters are replaced.
		expect(vendorsForKind('image').at(-1)).toBe('painter')
		expect(() => imageAdapterFor(context('anthropic'), 'm')).toThrow(/vendors: gemini \/ .* \/ painter\./)
	})

	test('leave without what others have replaced since', () => {
		registerVendorAdapters(contribution)
		// The same picture adapter, but a new factory function. Removal compares factories by
		// identity, so the first contribution no longer matches what `painter` holds.
		const later = { painter: { image: () => image } }
		registerVendorAdapters(later)
		unregisterVendorAdapters(contribution)
		expect(vendorsForKind('image')).toContain('painter')
		// With this factory gone and no built-in adapters to fall back on, `painter` leaves the
		// catalog altogether.
		unregisterVendorAdapters(later)
		expect(vendorsForKind('image')).not.toContain('painter')
	})
})

test('no message of an adapter quotes the key', async () => {
	const refuse = async () => {
		throw new Failure(withDetail(reason('blocked', { api: 'Filmer' }), 'The key sk-0123456 is unknown to team-7654'))
	}
	const video = {
		submit: refuse,
		poll: async () => {
			const error = new Error('sk-0123456 has expired')
			return { status: 'failed' as const, message: error.message, error }
		},
		fetchResult: refuse,
	}
	const contribution = { filmer: { video: () => video } }
	registerVendorAdapters(contribution)
	// The key and the value of the extra header both have to disappear. `submit` throws a message
	// with both, `poll` returns one with the key.
	const provider = { ...context('filmer'), apiKey: 'sk-0123456', headers: { 'X-Team': 'team-7654' } }
	const adapter = videoAdapterFor(provider, 'm')
	unregisterVendorAdapters(contribution)
	const error = await adapter.submit({ prompt: '' }).catch((error: Error) => error)
	// In V8 the stack repeats the error's message, so it has to be free of the key as well.
	expect(error).toMatchObject({
		message: 'Blocked by Filmer: The key … is unknown to …',
		reason: { name: 'blocked', said: 'The key … is unknown to …' },
		stack: expect.not.stringContaining('sk-0'),
	})
	const message = '… has expired'
	expect(await adapter.poll('task')).toEqual({ status: 'failed', message, error: new Error(message) })
})

test('a vendor that lacks a kind is named, with what to do', () => {
	expect(() => videoAdapterFor(context('anthropic'), 'm')).toThrow(
		/^Vendor "anthropic" does not support video generation\. Please switch .* Settings → Routing\. /,
	)
	expect(() => lipsyncAdapterFor(context('gemini'), 'm')).toThrow('Provider "gemini" does not support lipsync')
	expect(() => visionTextAdapterFor(context('openai'), 'm', 'video analyze')).toThrow(/to: gemini in Settings/)
})

test('a picture made in this process behaves as a vendor’s task', async () => {
	// Replaced once `generate` runs with a prompt. Calling it then lets the test decide when the
	// picture is done.
	let finish = (_result: { bytes: Uint8Array; mimeType: string }) => {}
	const adapter = wrapImageAsAsync({
		generate: ({ prompt }) =>
			prompt ? new Promise((resolve) => (finish = resolve)) : Promise.reject(new TypeError('no prompt')),
	})
	// `submit` returns while the picture is still being made, so the first poll finds the task
	// running.
	const { vendorTaskId } = await adapter.submit({ prompt: 'a cat', mode: 't2i' })
	expect(await adapter.poll(vendorTaskId)).toEqual({ status: 'running' })
	finish({ bytes: Uint8Array.of(1), mimeType: 'image/png' })
	expect(await adapter.poll(vendorTaskId)).toEqual({ status: 'succeeded' })
	expect(await adapter.fetchResult(vendorTaskId)).toMatchObject({ mimeType: 'image/png' })
	// A result can be fetched once. After that the id is unknown.
	await expect(adapter.fetchResult(vendorTaskId)).rejects.toThrow(`Unknown vendorTaskId ${vendorTaskId}`)

	// The empty prompt makes `generate` reject, yet `submit` succeeds: the error comes out of
	// `poll`, as it would for a vendor's task.
	const failed = await adapter.submit({ prompt: '', mode: 't2i' })
	expect(await adapter.poll(failed.vendorTaskId)).toEqual({
		status: 'failed',
		message: 'no prompt',
		error: new TypeError('no prompt'),
	})
})

test('of pictures asked for one by one, those count that came; the vendor’s bill is the sum', async () => {
	const answers: (number | Error)[] = []
	const adapter = repeatSingles({
		makesSingles: true,
		// Each call takes the next answer. A number makes a picture of one byte that costs as many
		// cents; an error is thrown.
		generate: async () => {
			const answer = answers.shift()!
			if (answer instanceof Error) throw answer
			return { bytes: Uint8Array.of(answer), mimeType: 'image/png', costUsd: answer / 100 }
		},
	})
	const ask = (...given: typeof answers) => {
		answers.push(...given)
		return adapter.generate({ prompt: '', mode: 't2i', n: given.length })
	}
	const [busy, broke] = [new VendorRefusal('Later', 'busy'), new VendorRefusal('No money', 'accountEmpty')]
	const dark = new Error('Too dark')
	// Pictures 1 and 2 come, so the bill is 0.01 + 0.02 = 0.03. The two `busy` refusals are
	// counted for a later order, and `dark` is kept as the failure.
	const made = await ask(busy, 1, dark, 2, busy)
	expect(made).toMatchObject({
		bytes: Uint8Array.of(1),
		costUsd: 0.03,
		failure: dark,
		refused: { count: 2, refusal: busy },
	})
	expect(made.more).toEqual([{ bytes: Uint8Array.of(2), mimeType: 'image/png' }])
	// Without a picture the whole call rejects. Here the empty account is reported rather than the
	// busy vendor, and below the busy vendor rather than the plain error.
	await expect(ask(busy, broke)).rejects.toBe(broke)
	await expect(ask(new Error('Too dark'), busy)).rejects.toBe(busy)
	// The first may have been made, so only the others are ordered again.
	await expect(ask(new TemporaryError('broke off'), busy, busy)).rejects.toMatchObject({ kind: 'busy', count: 2 })
})

// The columns are vendor type, model asked for, what is given and model expected. `viduq3-pro`
// stays for frames but gives way to `viduq3` for references.
test.each<[string, string, Given, string]>([
	['fal', 'fal-ai/meshy/v6/text-to-3d', 'frame', 'fal-ai/meshy/v6/image-to-3d'],
	['fal', 'fal-ai/meshy/v6/image-to-3d', 'words', 'fal-ai/meshy/v6/text-to-3d'],
	['vidu', 'viduq3-pro', 'references', 'viduq3'],
	['vidu', 'viduq3-pro', 'frames', 'viduq3-pro'],
	['dashscope', 'happyhorse-1.1-t2v', 'frames', 'wan3.0-video'],
	['relay', 'anything', 'frames', 'anything'],
])('at %s %s gives way for %s to %s', (type, modelId, given, expected) => {
	expect(modelTaking(type, modelId, given)).toBe(expected)
})
