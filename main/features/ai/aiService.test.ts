/*
 * Tests text and graph generation from the request down to the vendor adapter, with a made-up
 * vendor in place of a real one. `write` stands for the vendor's answer and `models` records which
 * model was asked for, so a test can check both what was sent and who was chosen. The provider and
 * the route set up in `beforeAll` are shared by the tests, and the last one removes them.
 */
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { registerVendorAdapters, type TextRequest, type TextResult, unregisterVendorAdapters, VendorRefusal } from '#ai'
import { reason } from '#shared'
import { clearRoute, setRoute } from '../providers/routes'
import { removeProvider, upsertProvider } from '../providers/store'
import { generateGraph, generateText } from './aiService'
import { TextGeneration } from './requests'

/** The tests have no windows, so nothing is sent to pages. */
vi.mock('../../ipc/push')

/** A vendor whose answers are set by the tests. */
const write = vi.fn(async (_request: TextRequest): Promise<TextResult> => ({ text: 'Well.' }))
const models: string[] = []
/**
 * The model id reaches the adapter here and not in the request to `generate`, so it is recorded
 * when the adapter is made.
 */
const text = (_context: unknown, modelId: string) => {
	models.push(modelId)
	return { generate: write }
}
const vendor = { studio: { text } }

beforeAll(async () => {
	registerVendorAdapters(vendor)
	await upsertProvider({ id: 'studio', type: 'studio', name: 'Studio', apiKey: 'k', isDefault: true })
	await setRoute({ task: 'text', providerId: 'studio', modelId: 'studio-write' })
})
afterAll(() => unregisterVendorAdapters(vendor))
beforeEach(() => {
	write.mockClear()
	// Emptied in place, because `text` pushes to this same array.
	models.length = 0
})

test('a model writes as much as it may, or less if the request says so', async () => {
	const models = [
		{ modelId: 'long', maxOutputTokens: 32_000 },
		{ modelId: 'pulled', maxOutputTokens: 4096 },
	]
	await upsertProvider({ id: 'writers', type: 'studio', name: 'Writers', apiKey: 'k', models })
	// Reads the limit from the latest call of `write`, so the calls have to run one after another,
	// as the awaits in the arrays below make them.
	const limitOf = async (model: string, maxOutputTokens?: number) => {
		await generateText(TextGeneration.parse({ providerId: 'writers', model, prompt: 'A', maxOutputTokens }))
		return write.mock.lastCall?.[0].maxOutputTokens
	}
	// For `long` the listed 32,000 is both default and ceiling: 9 stays 9, and 50,000 becomes
	// 32,000. The 4096 of `pulled` is neither: without a wish nothing is sent, and 8192 goes
	// through whole.
	expect([await limitOf('long'), await limitOf('long', 9), await limitOf('pulled')]).toEqual([32_000, 9, undefined])
	expect([await limitOf('long', 50_000), await limitOf('pulled', 8192)]).toEqual([32_000, 8192])
	await removeProvider('writers')
})

test.each([
	[{}, 'studio-write'],
	[{ model: 'other' }, 'other'],
	[{ providerId: 'studio' }, 'studio-write'],
])('text with %j is written by %s', async (choice, model) => {
	// The closing tag is in capitals and has a space in it, and still ends the thoughts. What
	// remains is trimmed to "Hello."
	write.mockResolvedValueOnce({ text: '<think>Well…</THINK > Hello. ', stopReason: 'stop' })
	expect(await generateText({ prompt: 'Hi', temperature: 0, ...choice })).toEqual({
		text: 'Hello.',
		model,
		stopReason: 'stop',
	})
	// The choice of provider and model is not passed on to the vendor, while a temperature of 0
	// must not get lost as a falsy value.
	expect(write).toHaveBeenCalledWith({ prompt: 'Hi', temperature: 0 })
	expect(models).toEqual([model])
})

test.each([
	['length', 'The answer is cut off'],
	['stop', 'Empty response from studio-write'],
])('an answer that is nothing but thoughts is none: %s', async (stopReason, message) => {
	// The thoughts are never closed, so no answer is left. The stop reason then decides which
	// message the user gets.
	write.mockResolvedValueOnce({ text: '<think>Well…', stopReason })
	await expect(generateText({ prompt: 'Hi' })).rejects.toThrow(message)
})

test('text needs a prompt or a message', () => {
	const refusal = { issues: [{ message: 'either prompt or messages is required' }] }
	expect(TextGeneration.safeParse({ prompt: '', messages: [] }).error).toMatchObject(refusal)
	// A message counts even when its content is empty; only a request with neither prompt nor
	// messages is refused.
	expect(TextGeneration.safeParse({ messages: [{ role: 'user', content: '' }] }).success).toBe(true)
})

test('what a model has called without arguments goes back to it with empty ones', () => {
	const call = { id: '1', name: 'read_scenes' }
	const { messages } = TextGeneration.parse({ messages: [{ role: 'assistant', content: '', toolCalls: [call] }] })
	expect(messages?.[0]?.toolCalls).toEqual([{ ...call, args: {} }])
})

test('who writes with a wrong key hears whose key it is, and where to correct it', async () => {
	write.mockRejectedValueOnce(new VendorRefusal('Unauthorized', 'wrongKey'))
	const refusal = { name: 'wrongKey', gaps: { provider: 'Studio' }, said: 'Unauthorized' }
	await expect(generateText({ prompt: 'Hi' })).rejects.toMatchObject({ reason: refusal })
})

test('a brief becomes a graph', async () => {
	// Puts several hurdles into one answer: braces within the thoughts that must not be taken for
	// the JSON, prose and a code fence around it, trailing commas, and a blank title, for which
	// the prompt steps in.
	const text = '<think>{}</think>Here:\n```json\n{"title": " ", "shots": [{"id": "s1", "heading": "Dawn"},],}\n```'
	write.mockResolvedValueOnce({ text })
	const { title, ops } = await generateGraph({ prompt: 'A film' })
	expect(write.mock.calls[0]?.[0].prompt).toBe('Brief: A film')
	expect([title, ops]).toMatchObject(['A film', [{ op: 'add_node', tempId: 's1', node: { label: 'Dawn' } }]])
})

// The first answer is broken JSON too, but its stop reason `length` makes the cut-off the message.
// An object in place of the list, a `null` entry and a shot with only a `kind` all count as no
// shots.
test.each([
	['{"shots": [{"id":', 'The answer is cut off', 'length'],
	['I would rather not.', 'Model did not return a valid JSON shot list'],
	['{"title": "Empty", "shots": {}}', 'Model returned no shots'],
	['{"shots": [null, {"kind": "image"}]}', 'Model returned no shots'],
])('an answer without shots is told: %s', async (text, message, stopReason = 'stop') => {
	write.mockResolvedValueOnce({ text, stopReason })
	await expect(generateGraph({ prompt: 'A film' })).rejects.toThrow(message)
})

test('a model that is not open to the account is told in words, whatever the vendor says', async () => {
	write.mockRejectedValueOnce(new VendorRefusal(reason('refused', { api: 'Gemini', status: 403 }), 'closed'))
	const why =
		'Studio has not opened the model "studio-write" to this account. Open it there, or choose another one: Gemini'
	// `toThrow` looks for a part of the message, so the vendor's own words after "Gemini" are left
	// open.
	await expect(generateText({ prompt: 'Hi' })).rejects.toThrow(why)
})

test('a text goes on with the successor of a model that is gone, also where its page has named the usual one', async () => {
	const gemini = { gemini: { text } }
	registerVendorAdapters(gemini)
	await clearRoute('text')
	// This is not undone afterwards, so tests that need the studio provider or its route have to
	// come before this one.
	await removeProvider('studio')
	await upsertProvider({ id: 'google', type: 'gemini', name: 'Google', apiKey: 'k' })
	onTestFinished(() => unregisterVendorAdapters(gemini))
	const gone = new VendorRefusal('No such model', 'gone')
	const usual = { providerId: 'google', model: 'gemini-3.8-flash' }
	// One refusal, then "Hello." for all later calls. The third request names the missing model
	// again and would get an answer from it, so the successor in its result shows that the
	// replacement is remembered.
	write.mockRejectedValueOnce(gone).mockResolvedValue({ text: 'Hello.' })
	expect(await generateText({ prompt: 'Hi', ...usual })).toMatchObject({ model: 'gemini-flash-latest' })
	expect(await generateText({ prompt: 'Hi' })).toMatchObject({ model: 'gemini-flash-latest' })
	expect(await generateText({ prompt: 'Hi', ...usual })).toMatchObject({ model: 'gemini-flash-latest' })
	write.mockRejectedValueOnce(gone)
	// A model other than the usual one is not replaced silently: the request fails, and the
	// message names a substitute.
	const chosen = generateText({ prompt: 'Hi', providerId: 'google', model: 'gemini-pro-latest' })
	await expect(chosen).rejects.toThrow('"gemini-3.8-flash" takes its place')
})
