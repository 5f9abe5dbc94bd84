import { Failure, type Why } from '#shared'

/** What a refusal means. Except for `contentRefused`, the vendor has made nothing, so nothing is paid. */
export type RefusalKind =
	/** The vendor has no such model any more. */
	| 'gone'
	/** The model isn't open to this account. */
	| 'closed'
	/**
	 * The vendor has too much to do, got too many orders from this account, or wasn't reached at all. It may accept the
	 * same order later.
	 */
	| 'busy'
	/** The account has no credit left, or no plan that covers the order. */
	| 'accountEmpty'
	/** The vendor doesn't take the key. */
	| 'wrongKey'
	/** The vendor's content filter has stopped the prompt, its pictures or the finished result. */
	| 'contentRefused'
	/** The model can't read that much at once. */
	| 'textTooLong'

/** Patterns for one line with the answer's status, code and message: "429 rate_limit_exceeded Slow down". */
export type RefusalSigns = Readonly<Partial<Record<RefusalKind, RegExp>>>

export interface Refused {
	status: number
	code?: string | number
	message?: string
	/** How long to wait before the next order, if the vendor says so. */
	retryAfterMs?: number
}

/** The vendor has refused the order, or the order has never left this computer (see `sendOrder`). */
export class VendorRefusal extends Failure {
	constructor(
		why: Why,
		readonly kind: RefusalKind | undefined,
		readonly retryAfterMs?: number,
		/** The HTTP status of the answer, if there is one. */
		readonly status?: number,
	) {
		super(why)
	}
}

/**
 * The order in which the kinds are tried. An empty account often answers like a busy vendor, and a closed model like
 * one that is gone, so `accountEmpty` and `closed` go first.
 */
const KINDS = ['accountEmpty', 'closed', 'gone', 'busy', 'wrongKey', 'contentRefused', 'textTooLong'] as const

/** Finds messages that say that a model is gone, but not "`temperature` is deprecated for this model". */
const MODEL_GONE =
	/^4(00|03|04) (?!.*`\w+` is deprecated).*(model\b.{0,120}(not exist|not found|unknown|unavailable|no longer available|deprecated|decommissioned)|(unknown|not found the) model|invalid model name|模型不存在)/is

/** The patterns for all vendors, which are tried after the vendor's own. */
const USUAL_SIGNS: RefusalSigns = {
	gone: MODEL_GONE,
	busy: /^429 /,
	accountEmpty: /^402 /,
	// A 401 about missing scopes comes from a valid key with restricted rights.
	wrongKey: /^401 (?!.*missing scopes)|\b(invalid|incorrect) api[ -]?key|\bapi key not valid|API_KEY_INVALID/is,
	contentRefused:
		/\bsensitive (content|information|words?)|SensitiveContent|new_sensitive|content[ _]policy|moderation|safety (system|filter)|DataInspectionFailed|inappropriate content|敏感|违规/i,
	textTooLong:
		/^4(00|13|22) .*(context[ _](length|window|limit)|prompt is too long|exceeds max length|input length|input token count|max message tokens)/is,
}

export function refusalKindOf(refused: Refused, signs: RefusalSigns = {}): RefusalKind | undefined {
	const line = `${refused.status} ${refused.code ?? ''} ${refused.message ?? ''}`
	return KINDS.find((kind) => signs[kind]?.test(line)) ?? KINDS.find((kind) => USUAL_SIGNS[kind]?.test(line))
}
