import { findReason } from './findReason'
import type { ReasonName } from './reasons'

const WITHOUT_ANSWER: (ReasonName | undefined)[] = [
	'noAnswer',
	'noAnswerInTime',
	'brokenOff',
	'silence',
	'networkTrouble',
	'queryUnanswered',
	'siteUnreachable',
]

/** Nobody has refused anything: the service can't be reached, or is out of order. */
export function isOutage(error: string | undefined): boolean {
	const { name, gaps } = (error && findReason(error)) || {}
	return WITHOUT_ANSWER.includes(name) || /^(HTTP )?5\d\d/.test(gaps?.status ?? gaps?.code ?? '')
}
