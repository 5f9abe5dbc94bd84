/** Services that speak OpenAI's language for texts, and are more: the vendor's films lie beside. */
const VENDORS: readonly [type: string, address: RegExp][] = [
	['dashscope', /^https?:\/\/dashscope(-intl)?\.aliyuncs\.com\/compatible-mode\/v1\/*$/],
	['zhipu', /^https?:\/\/(open\.bigmodel\.cn|api\.z\.ai)\/api\/paas\/v4\/*$/],
]

/** The vendor's own type for a provider that is known, or was stored, as a service in OpenAI's language. */
export const vendorTypeAt = (type: string, address = ''): string =>
	(type === 'openai' && VENDORS.find(([, pattern]) => pattern.test(address))?.[0]) || type
