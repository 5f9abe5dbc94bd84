import { type Api, Failure, reason, reasonText } from '#shared'
import type { ProviderContext } from '../contract'
import { type ErrorAnswer, parseApiError, refusedWith } from '../http'

/** The error for an answer without data. The older API refuses with status 200 and a code in the answer. */
export function minimaxRefusal(
	context: ProviderContext,
	response: Response,
	answer: Partial<ErrorAnswer>,
	missing: { api: Api; data: string },
): Error {
	const { api } = missing
	const said = parseApiError(answer)
	if (!response.ok) return refusedWith(context, response, said, reason('refused', { api, status: response.status }))
	const { status_code: code = 0 } = answer.base_resp ?? {}
	if (code === 0) return new Failure(reason('noData', missing))
	const message = said.message || reasonText('noReason')
	return refusedWith(context, response, { ...said, message }, reason('failedWith', { api, code }))
}
