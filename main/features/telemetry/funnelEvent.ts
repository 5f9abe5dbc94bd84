import { RECORDS } from '#vendors'

const PROVIDER_TYPES = [...Object.keys(RECORDS), 'fal-ai', 'azure-openai', 'chatgpt-web']
const MEDIA_KINDS = ['image', 'video', 'audio', 'music', 'text', 'lipsync', 'threed']
const SIGN_IN_MODES = ['signup', 'signin']

const oneOf = (words: string[]) => (variant: string) => words.includes(variant)
const lowerCaseWord = (variant: string) => /^[a-z0-9]+$/.test(variant)
const never = () => false

/** All events that the app's statistics can contain, each with a rule for its variants. */
const VARIANT_RULES = {
	app_first_open: lowerCaseWord,
	app_opened: lowerCaseWord,
	provider_key_configured: oneOf(PROVIDER_TYPES),
	first_generation: oneOf(MEDIA_KINDS),
	day1_return: never,
	desktop_first_launch: lowerCaseWord,
	desktop_signup_prompt_shown: never,
	desktop_signup_prompt_clicked: oneOf(SIGN_IN_MODES),
	desktop_signup_prompt_dismissed: oneOf(SIGN_IN_MODES),
	desktop_auth_completed: oneOf(['new_user', 'returning']),
}

export type FunnelFamily = keyof typeof VARIANT_RULES

export interface FunnelEvent {
	family: FunnelFamily
	/** Where it happened, like "launch/linux". */
	name: string
	variant?: string
	/** Which link the installation came from. */
	utmSource?: string
	/** Report it only until it has been delivered once. */
	once?: boolean
}

/** The fields as they are sent; undefined when the event breaks a rule and must not leave. */
export function funnelFields({ family, name, variant, utmSource }: FunnelEvent): Record<string, string> | undefined {
	if (!/^[A-Za-z0-9_./-]{1,80}$/.test(name) || !Object.hasOwn(VARIANT_RULES, family)) return undefined
	if (variant !== undefined && !(typeof variant === 'string' && VARIANT_RULES[family](variant))) return undefined
	const source = typeof utmSource === 'string' ? utmSource.trim().toLowerCase() : ''
	return {
		family,
		name,
		...(variant !== undefined && { variant }),
		...(/^[a-z0-9_-]{1,32}$/.test(source) && { utm_source: source }),
	}
}
