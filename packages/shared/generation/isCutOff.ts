/** Vendors call the same by two names. */
const CUT_OFF = ['length', 'max_tokens']

/** Whether a text model ended there because it may write no more. */
export const isCutOff = (stopReason = ''): boolean => CUT_OFF.includes(stopReason)
