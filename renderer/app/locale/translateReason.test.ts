/*
 * Checks the way back from a stored English message to its reason, and from there to the wording
 * for the reader's language.
 */
import { expect, test } from 'vitest'
import { fillGaps, findReason, REASONS } from '#shared'
import { translateReason } from './translateReason'

test('each reason is known again, and told in Chinese with all it needs', () => {
	for (const [name, sentence] of Object.entries(REASONS)) {
		// Every gap gets the value "7", so a sentence with `{count}` yields `{ count: '7' }`,
		// which must come back unchanged from `findReason`.
		const gaps = Object.fromEntries(Array.from(sentence.matchAll(/\{(\w+)\}/g), ([, gap]) => [gap, '7']))
		const message = fillGaps(sentence, gaps)
		expect(findReason(message)).toMatchObject({ name, gaps })
		// Needs at least one Chinese character and no brace, so a gap left unfilled by the
		// translation fails here.
		expect(translateReason(message, 'zh-CN')).toMatch(/^[^{}]*\p{Script=Han}[^{}]*$/u)
	}
})

// A message must fit a reason as a whole: "Cancelled by user" inside a longer sentence stays as it
// is, and so does a duration without a number. Vendor text may contain line breaks.
test.each([
	['Timed out after 20 min', '等待 20 分钟仍未完成，已超时'],
	['Timed out after a while', 'Timed out after a while'],
	['Vendor reported failure: The prompt was\nrefused', '服务商报告生成失败：The prompt was\nrefused'],
	['The vendor says: Cancelled by user', 'The vendor says: Cancelled by user'],
])('%j reads %j in Chinese', (message, shown) => {
	expect(translateReason(message, 'zh-CN')).toBe(shown)
})

test('English shows what is stored, but for what tells people nothing', () => {
	expect(translateReason('Timed out after 20 min', 'en-US')).toBe('Timed out after 20 min')
	expect(translateReason('Unknown vendorTaskId 1f-2', 'en-US')).toMatch(/^The app closed/)
})
