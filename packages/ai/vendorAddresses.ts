/** The addresses at which these vendors offer OpenAI's API for texts. Their own APIs also make pictures and films. */
const VENDORS: readonly [type: string, address: RegExp][] = [
	['dashscope', /^https?:\/\/dashscope(-intl)?\.aliyuncs\.com\/compatible-mode\/v1\/*$/],
	['zhipu', /^https?:\/\/(open\.bigmodel\.cn|api\.z\.ai)\/api\/paas\/v4\/*$/],
]

/** Replaces the type `openai` with the vendor's own type if the address is one of these. */
export const vendorTypeAt = (type: string, address = ''): string =>
	(type === 'openai' && VENDORS.find(([, pattern]) => pattern.test(address))?.[0]) || type
