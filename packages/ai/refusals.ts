import { Failure, type Why } from '#shared'

/** What a refusal means for the order. In each case nothing was ordered, and nothing is paid. */
export type RefusalKind =
	/** The vendor has no such model any more. */
	| 'gone'
	/** The model isn't open to this account. */
	| 'closed'
	/** Too much at once: the same order is taken later. */
	| 'busy'
	/** The account is empty, or its plan used up. */
	| 'broke'
	/** The vendor doesn't take the key. */
	| 'stranger'
	/** Its check of contents has stopped the words or the pictures. */
	| 'unfit'
	/** The model can't read that much at once. */
	| 'long'

/** Matched against the answer's status, its code and its words, in one line: "429 rate_limit_exceeded Slow down". */
export type RefusalSigns = Readonly<Partial<Record<RefusalKind, RegExp>>>

export interface Refused {
	status: number
	code?: string | number
	message?: string
	/** How long the vendor wants to be left alone. */
	retryAfterMs?: number
}

/** The vendor has answered, and takes no such order. */
export class VendorRefusal extends Failure {
	constructor(
		why: Why,
		readonly kind: RefusalKind | undefined,
		readonly retryAfterMs?: number,
		/** Of the answer. */
		readonly status?: number,
	) {
		super(why)
	}
}

/** In this order: an empty account often answers as a busy vendor does, and a closed model as one that is gone. */
const KINDS = ['broke', 'closed', 'gone', 'busy', 'stranger', 'unfit', 'long'] as const

/** The word "model" beside one of these; "`temperature` is deprecated for this model" says nothing of the model itself. */
const MODEL_GONE =
	/^4(00|03|04) (?!.*`\w+` is deprecated).*(model\b.{0,120}(not exist|not found|unknown|unavailable|no longer available|deprecated|decommissioned)|(unknown|not found the) model|invalid model name|模型不存在)/is

/** How all vendors say it, where the vendor's own signs say nothing. */
const USUAL_SIGNS: RefusalSigns = {
	gone: MODEL_GONE,
	busy: /^429 /,
	broke: /^402 /,
	// A restricted key is a good one.
	stranger: /^401 (?!.*missing scopes)|\b(invalid|incorrect) api[ -]?key|\bapi key not valid|API_KEY_INVALID/is,
	unfit:
		/\bsensitive (content|information|words?)|SensitiveContent|new_sensitive|content[ _]policy|moderation|safety (system|filter)|DataInspectionFailed|inappropriate content|敏感|违规/i,
	long: /^4(00|13|22) .*(context[ _](length|window|limit)|prompt is too long|exceeds max length|input length|input token count|max message tokens)/is,
}

export function refusalKindOf(refused: Refused, signs: RefusalSigns = {}): RefusalKind | undefined {
	const line = `${refused.status} ${refused.code ?? ''} ${refused.message ?? ''}`
	return KINDS.find((kind) => signs[kind]?.test(line)) ?? KINDS.find((kind) => USUAL_SIGNS[kind]?.test(line))
}
