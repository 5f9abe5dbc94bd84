/** The addresses at which these vendors offer OpenAI's API for texts. Their own APIs also make pictures and films. */
const VENDORS: readonly [type: string, address: RegExp][] = [
	['dashscope', /^https?:\/\/dashscope(-intl)?\.aliyuncs\.com\/compatible-mode\/v1\/*$/],
	['zhipu', /^https?:\/\/(open\.bigmodel\.cn|api\.z\.ai)\/api\/paas\/v4\/*$/],
]

/**
 * The vendor type for a provider that was added as a service with OpenAI's API. If its address belongs to a vendor in
 * `VENDORS`, this is the vendor's own type, so that pictures and films can be made there too.
 */
export const vendorTypeAt = (type: string, address = ''): string =>
	(type === 'openai' && VENDORS.find(([, pattern]) => pattern.test(address))?.[0]) || type
