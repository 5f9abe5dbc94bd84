import type { ProviderContext } from '#ai'

/** Shorter ones are no keys, and may be part of any word. */
const MIN_SECRET_LENGTH = 8

/** Takes the provider's key and header values out of a message: vendors and `fetch` quote what they refuse. */
export function hideCredentials(message: string, { apiKey, headers = {} }: ProviderContext): string {
	const secrets = [apiKey, encodeURIComponent(apiKey), ...Object.values(headers)]
	return secrets
		.filter((secret) => secret.length >= MIN_SECRET_LENGTH)
		.reduce((text, secret) => text.replaceAll(secret, '…'), message)
}
