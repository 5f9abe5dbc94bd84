import { type Reason, reason } from '../reasons/reasons'

/** The stop reasons of an answer that has reached the maximum length, alone or together with the prompt. */
const CUT_OFF = ['length', 'max_tokens', 'max_output_tokens', 'model_length', 'model_context_window_exceeded']
/** The stop reasons of an answer that a content check or a fault at the vendor has ended. */
const BROKEN_OFF = [
	...['content_filter', 'sensitive', 'refusal', 'safety', 'recitation', 'blocklist', 'prohibited_content', 'spii'],
	...['incomplete', 'error', 'network_error', 'insufficient_system_resource'],
]

/** Whether a text model stopped because its answer had reached the maximum length. */
export const isCutOff = (stopReason = ''): boolean => CUT_OFF.includes(stopReason.toLowerCase())

/** Why the end of an answer is missing. `undefined` for a complete answer. */
export function whyUnfinished(stopReason = ''): Reason | undefined {
	if (isCutOff(stopReason)) return reason('answerCutOff')
	return BROKEN_OFF.includes(stopReason.toLowerCase()) ? reason('answerEndedEarly', { cause: stopReason }) : undefined
}
