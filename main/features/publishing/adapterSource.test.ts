/*
 * Checks which adapter sources `checkAdapterSource` refuses, with which message, and what it
 * returns for those it takes. Sources are wrapped in an otherwise valid adapter, so only the
 * source decides the outcome.
 */
import { runInThisContext } from 'node:vm'
import { expect, test } from 'vitest'
import { checkAdapterSource } from './adapterSource'

const check = (fnSource: string) => {
	const adapter = { platform: 'douyin', kind: 'video', homeUrl: 'https://a', injectUrl: 'https://a/b' } as const
	return checkAdapterSource('mine', { mine: { ...adapter, fnSource } })
}

// The second source has about 200,000 characters but over 600,000 bytes, as 文 takes three in
// UTF-8, so the limit must count bytes. The last one, once put in parentheses, reads as a call of
// one function with another.
test.each([
	['', 'fnSource 为空'],
	[`() => '${'文'.repeat(200_000)}'`, '超过 512KB'],
	["async () => { await import ('x') }", '禁用模式'],
	['() => {\n\timport x from "x"\n}', '禁用模式'],
	['() => chrome.runtime', '禁用模式'],
	['() => require ("fs")', '禁用模式'],
	['() => ({}).__proto__', '禁用模式'],
	['() => Array.prototype . constructor', '禁用模式'],
	['function (', '转译失败'],
	['1 + 1', '不是函数'],
	['() => {})(() => {}', '不是函数'],
])('%s is not let into a page', async (source, why) => {
	await expect(check(source)).rejects.toThrow(why)
})

test('functions are taken as they stand, or without their types', async () => {
	// `reimport(` must not be taken for `import(`, and the comment at the end must not swallow the
	// closing parenthesis that is added for parsing.
	const plain = 'async function post(payload) { reimport(payload) } // done'
	expect((await check(plain)).fnSource).toBe(plain)
	const { fnSource } = await check(
		'async function (payload: { title: string }, times: number = 2) { return payload as any }',
	)
	expect(fnSource).not.toMatch(/string|number|any/)
	// Evaluates the expression without calling the function.
	expect(runInThisContext(`(${fnSource})`)).toBeTypeOf('function')
	await expect(checkAdapterSource('other', {})).rejects.toThrow('unknown adapter other')
})
