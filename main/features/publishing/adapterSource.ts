import { Failure, type PublishAdapter, reason } from '#shared'

export const MAX_SOURCE_BYTES = 524_288

const FORBIDDEN_SOURCE_PATTERNS = [
	/^\s*import\b/m,
	/\bimport\s*\(/,
	/\bchrome\./,
	/\brequire\s*\(/,
	/__proto__/,
	/prototype\s*\.\s*constructor/,
]

export interface CheckedAdapter {
	platform: string
	injectUrl: string
	/** The source code of a single function. */
	fnSource: string
}

/** Checks that the adapter's source is a single function, which can run in the platform's page. It isn't run here. */
export async function checkAdapterSource(
	key: string,
	adapters: Record<string, PublishAdapter> = {},
): Promise<CheckedAdapter> {
	const adapter = Object.hasOwn(adapters, key) ? adapters[key] : undefined
	if (!adapter) throw new Failure(reason('adapterUnknown', { key }))
	const { platform, injectUrl, fnSource } = adapter
	if (!fnSource) throw new Failure(reason('adapterEmpty', { key }))
	if (Buffer.byteLength(fnSource) > MAX_SOURCE_BYTES) throw new Failure(reason('adapterTooLarge', { key }))
	if (FORBIDDEN_SOURCE_PATTERNS.some((pattern) => pattern.test(fnSource)))
		throw new Failure(reason('adapterForbidden', { key }))
	const isPlain = (await kindOf(fnSource)) === 'function'
	const plainSource = isPlain ? fnSource : await transpile(key, fnSource)
	if (!injectUrl || !platform) throw new Failure(reason('adapterNoPage', { key }))
	return { platform, injectUrl, fnSource: plainSource }
}

/** The line break is needed if the source ends with a `//` comment. */
export const inParentheses = (source: string): string => `(${source}\n)`

async function kindOf(source: string): Promise<'function' | 'other' | 'unreadable'> {
	const { parse } = await import('acorn')
	try {
		const [statement, ...others] = parse(inParentheses(source), { ecmaVersion: 'latest' }).body
		const expression = statement?.type === 'ExpressionStatement' && others.length === 0 && statement.expression.type
		return expression === 'FunctionExpression' || expression === 'ArrowFunctionExpression' ? 'function' : 'other'
	} catch {
		return 'unreadable'
	}
}

/** Removes the TypeScript types. Without parentheses, a function without a name couldn't be parsed. */
async function transpile(key: string, source: string): Promise<string> {
	const { transform } = await import('sucrase')
	let plain: string
	try {
		plain = transform(inParentheses(source), { transforms: ['typescript'], disableESTransforms: true }).code
	} catch {
		throw new Failure(reason('adapterNotTranspiled', { key }))
	}
	const kind = await kindOf(plain)
	if (kind === 'unreadable') throw new Failure(reason('adapterNotParsed', { key }))
	if (kind === 'other') throw new Failure(reason('adapterNoFunction', { key }))
	return plain
}
