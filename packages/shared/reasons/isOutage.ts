import { findReason } from './findReason'
import type { ReasonName } from './reasons'

const WITHOUT_ANSWER: (ReasonName | undefined)[] = [
	'noAnswer',
	'noAnswerInTime',
	'brokenOff',
	'silence',
	'networkTrouble',
	'webPage',
	'queryUnanswered',
	'siteUnreachable',
]

/** Whether a service can't be reached or is out of order. Then it hasn't refused anything. */
export function isOutage(error: string | undefined): boolean {
	const { name, gaps } = (error && findReason(error)) || {}
	return WITHOUT_ANSWER.includes(name) || /^(HTTP )?5\d\d/.test(gaps?.status ?? gaps?.code ?? '')
}
