import { changeWords, Failure } from '#shared'
import type { MediaResult, PollResult, ProviderContext } from './contract'

/** Shorter values stay in the messages, because hiding them could damage ordinary words. */
const MIN_SECRET_LENGTH = 8

const secretsOf = ({ apiKey, headers = {}, settings }: ProviderContext): string[] =>
	[apiKey, encodeURIComponent(apiKey), ...Object.values(headers), ...(settings?.readSecrets ?? [])].filter(
		(secret) => secret.length >= MIN_SECRET_LENGTH,
	)

/** Removes the provider's key and header values from a message, because vendors and `fetch` quote them in errors. */
export const hideCredentials = (message: string, context: ProviderContext): string =>
	secretsOf(context).reduce((text, secret) => text.replaceAll(secret, '…'), message)

/** The errors that a result of an adapter can hold. */
const errorsIn = ({ error, failure, refused }: Partial<PollResult & MediaResult>): Error[] =>
	[error, failure, refused?.refusal].filter((held) => held instanceof Error)

/** Removes the provider's credentials from the messages of the adapter's errors and results. */
export function withoutCredentials<Adapter extends object>(adapter: Adapter, context: ProviderContext): Adapter {
	if (secretsOf(context).length === 0 && !context.settings) return adapter
	const clean = <Report extends { message?: string; stack?: string }>(report: Report): Report => {
		for (const part of ['message', 'stack'] as const) {
			const text = report[part]
			if (typeof text !== 'string') continue
			const hidden = hideCredentials(text, context)
			// The text is only written if it has changed, because a `DOMException`, for example, is read-only.
			if (hidden !== text) report[part] = hidden
		}
		if (report instanceof Failure && report.reason)
			report.reason = changeWords(report.reason, (words) => hideCredentials(words, context))
		return report
	}
	return new Proxy(adapter, {
		get(target, name) {
			const member: unknown = Reflect.get(target, name)
			if (typeof member !== 'function') return member
			return async (...args: unknown[]) => {
				try {
					const result = await member.apply(target, args)
					errorsIn(Object(result)).forEach(clean)
					return clean(result)
				} catch (error) {
					throw error instanceof Error ? clean(error) : error
				}
			}
		},
	})
}
