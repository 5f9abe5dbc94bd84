import { type Reason, reason } from '../reasons/reasons'

/** Vendors call the same by many names. The last two mean the room for prompt and answer together. */
const CUT_OFF = ['length', 'max_tokens', 'max_output_tokens', 'model_length', 'model_context_window_exceeded']
/** A check of contents, or trouble at the vendor. */
const BROKEN_OFF = [
	...['content_filter', 'sensitive', 'refusal', 'safety', 'recitation', 'blocklist', 'prohibited_content', 'spii'],
	...['incomplete', 'error', 'network_error', 'insufficient_system_resource'],
]

/** Whether a text model ended there because it may write no more. */
export const isCutOff = (stopReason = ''): boolean => CUT_OFF.includes(stopReason.toLowerCase())

/** Why the end of an answer is missing. `undefined` for a whole answer. */
export function whyUnfinished(stopReason = ''): Reason | undefined {
	if (isCutOff(stopReason)) return reason('answerCutOff')
	return BROKEN_OFF.includes(stopReason.toLowerCase()) ? reason('answerEndedEarly', { cause: stopReason }) : undefined
}
