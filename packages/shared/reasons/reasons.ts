import { fillGaps, type GapArgs } from '../gaps'
import { mapValues } from '../utils'
import { agentReasons } from './agentReasons'
import type { filmReasons } from './filmReasons'
import { pluginReasons } from './pluginReasons'
import { publishReasons } from './publishReasons'
import { siteReasons } from './siteReasons'
import { storageReasons } from './storageReasons'
import { type Api, vendorReasons } from './vendorReasons'

/**
 * The app's own reasons why something fails, as jobs and boards store them. `renderer/core/locale/dictionaries/` has
 * the Chinese texts that the user sees, and English ones where they differ from these sentences. `findReason` doesn't
 * recognise stored sentences from before a rewording, so they are no longer translated.
 */
export const REASONS = {
	noProvider: 'No provider configured — add one in Provider settings first',
	switchedOff: '{provider} is switched off — switch it on in Settings → AI Providers.',
	noModel: 'No route/model for task "{task}" on provider "{provider}"',
	noImageModel: 'No image model configured for provider "{provider}"',
	noProviderForCover: '⚠️ No AI provider configured — add an API key in the Providers tab and retry',
	providerGone: 'Provider "{provider}" not found',
	noKey:
		'Provider "{provider}" has no API key — fill one in before pulling models (some endpoints allow anonymous listing, most do not)',
	secretLocked:
		"It lies in the system's keychain, which can't be opened. Unlock the keychain and try again, or type it once more",
	keyLocked:
		"The API key of {provider} lies in the system's keychain, which can't be opened. Unlock the keychain and try again, or type the key once more",
	noAccount: 'No account has ever been signed in for "{provider}" — sign in from Settings, then retry.',
	unsupported:
		'Vendor "{vendor}" does not support {kind}. Please switch to a different model at the bottom of the node, or assign another vendor for this task in Settings → Routing. {others}',
	modelGone: '{provider} no longer has the model "{model}". "{successor}" takes its place.',
	modelGoneForGood: '{provider} no longer has the model "{model}", and nothing takes its place. Choose another one.',
	modelClosed: '{provider} has not opened the model "{model}" to this account. Open it there, or choose another one',
	accountEmpty:
		'The account at {provider} has no credit, or its plan is used up. Nothing was ordered: top it up there, then try again',
	refusedKey: '{provider} does not accept the API key',
	wrongKey:
		'{provider} does not accept the API key. Nothing was ordered: correct it under Settings → AI providers, then try again',
	keyNoLongerGood:
		'{provider} no longer accepts the API key. What was ordered before is not lost: correct the key under Settings → AI providers, then try again',
	contentRefused:
		'{provider} has refused this: its check of contents objects to the words or the pictures. Change them, then try again',
	textTooLong:
		'This is more than the model at {provider} can read at once. Nothing was ordered: shorten the text, or choose another model',
	answerCutOff:
		'The answer is cut off where the model may write no more. Raise the output limit of the model in Settings → AI Providers, then try again.',
	answerEndedEarly: 'The vendor ended the answer before it was complete ({cause}). Try again, or choose another model.',
	outOfOrder: '{provider} is out of order at the moment (HTTP {status}). Try again in a few minutes',
	supportedVendors: 'Currently supported vendors: {vendors}.',
	noTextGeneration:
		'Vendor "{vendor}" does not support text generation. Please pick a Text model at the bottom of the node, or assign another vendor for the "text" task in Settings → Routing.',
	needs3dVendor: 'Add a fal.ai provider with an API key in provider settings, then pick a 3D model.',
	needsLipsyncVendor: 'configure a lipsync vendor in provider settings',
	noLipsync: 'Provider "{vendor}" does not support lipsync',
	blind:
		'Vendor "{vendor}" cannot read media content. {feature} requires a model that can "see" the asset. Please assign the "text" task to: {vendors} in Settings → Routing.',

	networkTrouble: 'Network error',
	brokenOff: 'The answer broke off',
	webPage: 'A web page answered in place of the vendor',
	emptyResult: 'The vendor sent an empty file',
	messageForResult: 'The vendor sent a message in place of the result',
	vendorFailed: 'Vendor reported failure',
	vendorUnreachable: 'Aborted after {count} consecutive transient errors',
	timedOut: 'Timed out after {minutes} min',
	tooManyPolls: 'Exceeded {count} polls',
	cancelled: 'Cancelled by user',
	sourceNotMade: 'What this was to be made from was never there. Have its node generate again',
	placeGone: 'Nothing was ordered: what this was for has been deleted',
	coverChosen: 'Nothing was ordered: there is another cover by now',
	frameChosen: 'Nothing was ordered: the shot has a first frame by now',
	filmChosen: 'Nothing was ordered: the shot has a film by now',
	shotChanged: 'The shot was changed while this waited, so nothing was ordered',
	folderCopied:
		'Nothing was ordered: the data folder was copied or restored while this waited, so it may have been made already. Generate it again if you need it',
	appClosed: 'The app closed while this job was running',
	taskLost: 'Unknown vendorTaskId {id}',
	noTask: 'Provider "{provider}" gave no task to wait for',
	noProcessor: 'No processor for job type "{type}"',
	jobGone: 'Job "{id}" not found',
	jobRunning: 'Job "{id}" is still running',
	referencesNotPublic:
		'Reference video/audio for multi-reference video generation must be publicly accessible URLs. {count} currently cannot be fetched. Configure a cloud storage bucket in Settings → Cloud Storage (reference images can be sent inline, video/audio cannot), or disconnect the video/audio nodes and use only reference images.',
	noShotList: 'Model did not return a valid JSON shot list',
	noShots: 'Model returned no shots',

	projectGone: 'This project has been deleted.',
	nothingToParse: 'There is no text to parse. A scanned document holds only pictures.',
	notJson: 'JSON.parse failed (via {way})',
	badForm: 'schema validation failed',
	unknownDocument:
		'".{type}" document parsing is not supported yet (supported: txt/md/docx/pdf/html). doc/odt/rtf/epub are not implemented.',
	documentUnreadable: 'The document could not be read',
	pageRefused: 'Failed to fetch URL: HTTP {status}',
	pagePrivate: 'This address belongs to this computer or its network, not to the public web',
	pageTooLarge: 'The page is larger than {size} MB',
	pageNotLoaded: 'The page could not be loaded',

	noFfmpeg: 'ffmpeg not found on PATH',
	noFfprobe: 'ffprobe not found on PATH',
	ffmpegFailed: 'ffmpeg exited with code {code}',
	ffmpegStalled: 'ffmpeg has made no progress for {minutes} min',
	fewerMade: 'Only {made} of {all} arrived',
	nothingToMerge: 'grid_merge: no inputs could be resolved ({failed}/{all} failed)',
	nothingToSee: 'It holds neither a picture nor a film',
	nothingToHear: 'It holds no sound',
	mediaDamaged: 'The file is damaged. Copy it to this computer again, then add it',
	noMedia: 'This file is no picture, film or sound that can be read',
	nothingMade: 'The result would be empty: the part asked for lies outside the clip',
	videoTooLarge:
		"Video too large ({size} MB), exceeds the model's inline limit. Please trim a segment first, then analyze.",
	textRouteBlind:
		'Current "text" route is "{type}", which cannot read video. Please switch in Settings → Routing to: {vendors}',

	noModelList: 'Provider type "{type}" does not support automatic model listing — add model IDs manually',
	noHost: 'API host not configured for provider type "{type}"',
	notListed: 'Model fetch failed',
	badModelList: 'no model list ({detail})',
	keyRefused: 'API key invalid or unauthorized (HTTP {status})',
	nothingToList:
		'Host reachable but no model-list endpoint found (HTTP 404) — provider may not support listing; you can still save and use it',
	keyNotAccepted: 'The vendor does not accept this API key',
	keyNotTested: '{vendor} offers no way to test a key without ordering something — you can still save and use it',
	notConnected: 'Cannot connect',
	answered: 'HTTP {status}',

	notPackaged: 'The update feature is only available after the package.',
	updatedByHand: 'This copy does not update itself. Install newer versions by hand, as you did with this one.',
	feedRefused: 'The update service answered {status}',
	feedNotSigned: 'What the update service sent is not signed by the makers of this app',
	updateRefused: 'The update could not be downloaded ({status})',
	updateStalled: 'The download stands still',
	updateTooLarge: 'The update is larger than announced',
	updateDamaged: 'The update is damaged',
	updateEnded: 'Version {version} ended as soon as it was started, so the one before it is open again.',
	updateHasNoRoom: 'The disk has no room to unpack the update',
	updateNotUnpacked: 'The update could not be unpacked: {cause}',
	updatedMeanwhile: 'Vellora was updated meanwhile. Please close it and open it again.',

	proxyFailed: 'No connection through the proxy {proxy}',
	proxyRefused: 'The proxy {proxy} refused the connection (HTTP {status})',
	proxyLogin:
		'The proxy {proxy} wants a name and a password — put them into the variable HTTPS_PROXY, as in http://name:password@proxy:8080',
	proxyInvalid: 'The address of the proxy in the system settings or the environment is not valid',

	invalidInput: 'Invalid request input',
	/** Also used for files of a board that comes from another computer. */
	assetGone: 'ENOENT: the asset {file} is not on this computer',
	assetUnreadable:
		'Unsupported asset URL (expected data:, vellora-asset:, or an absolute path under userData/assets): {url}',
	fileUnreadable: 'Failed to read file',
	noBoardFile: 'Invalid project JSON structure',

	...vendorReasons,
	...storageReasons,
	...agentReasons,
	...pluginReasons,
	...publishReasons,
	...siteReasons,

	unusedUnreadable:
		'"{file}" in the data folder can\'t be read, so nobody knows which files it needs, and all stay. If it is of no use any more, move it elsewhere',
	unusedDamaged:
		'"{file}" is what was left of a damaged file less than a month ago, and nobody knows which files its lost half needs. For now all stay',
	unusedSilent: 'A window of the app does not answer, and may still need some of the files. Close it and look again',
	unusedMoving: 'Files are being moved to the bin already',
	noBin: 'These files stay where they are, as the system has no bin that takes them',

	// Messages of Node.js and SQLite that the user may see. Only `silence` is the app's own.
	noAnswer: 'fetch failed',
	noAnswerInTime: 'The operation was aborted due to timeout',
	silence: 'nothing more came',
	notConnectedInTime: 'Connect Timeout Error ({detail})',
	hungUp: 'other side closed',
	connectionReset: 'read ECONNRESET',
	connectionEnded: 'terminated',
	notSecured: 'Client network socket disconnected before secure TLS connection was established',
	connectionRefused: 'connect ECONNREFUSED {address}',
	connectionSilent: 'read ETIMEDOUT',
	connectionUnanswered: 'connect ETIMEDOUT {address}',
	hostUnreachable: 'connect EHOSTUNREACH {address}',
	networkUnreachable: 'connect ENETUNREACH {address}',
	hostNotLookedUp: 'getaddrinfo EAI_AGAIN {host}',
	hostUnknown: 'getaddrinfo ENOTFOUND {host}',
	noAddress: 'Invalid URL',
	unknownScheme: 'unknown scheme',
	badPort: 'bad port',
	fileGone: "ENOENT: no such file or directory, {step} '{path}'",
	databaseFull: 'database or disk is full',
	diskFull: 'ENOSPC: no space left on device, {step}',
	fileTooLarge: 'EFBIG: file too large, {step}',
	noRights: 'EACCES: permission denied, {step}',
	notPermitted: 'EPERM: operation not permitted, {step}',
	readOnly: 'EROFS: read-only file system, {step}',
} as const

export type ReasonName = keyof typeof REASONS
export type VendorReasonName = keyof typeof vendorReasons
export type FilmReasonName = keyof typeof filmReasons
export type AgentReasonName = keyof typeof agentReasons
export type PluginReasonName = keyof typeof pluginReasons
export type PublishReasonName = keyof typeof publishReasons
export type SiteReasonName = keyof typeof siteReasons
export type StorageReasonName = keyof typeof storageReasons

interface Gaps {
	api: Api
	[other: string]: string | number | Reason
}

/** One of the app's own reasons. Plain data, so that it can go to pages and threads. */
export interface Reason {
	name: ReasonName
	gaps?: Readonly<Record<string, string | number | Reason>>
	/** What a vendor or the system has said about the failure, or a further reason behind this one. */
	said?: Why
}

/** Why something failed. Either one of the app's own reasons, or a message from elsewhere, such as a vendor's. */
export type Why = Reason | string

/** Makes a reason, as in `new Failure(reason('timedOut', { minutes: 20 }))`. */
export const reason = <Name extends ReasonName>(
	name: Name,
	...[gaps]: GapArgs<(typeof REASONS)[Name], Gaps>
): Reason => ({ name, ...(gaps && { gaps }) })

/** Adds a further message or reason to `why`, if there is one. */
export function withDetail(why: Why, said: Why | undefined): Why {
	if (!said) return why
	if (typeof why === 'string') return `${why}: ${sentenceOf(said)}`
	return { ...why, said: why.said ? withDetail(why.said, said) : said }
}

/** The sentence of a reason. Jobs and boards store it, and agents and plugins read it. */
export function sentenceOf(why: Why): string {
	if (typeof why === 'string') return why
	const { name, gaps, said } = why
	const inWords = gaps && mapValues(gaps, (gap) => (typeof gap === 'object' ? sentenceOf(gap) : gap))
	const sentence = fillGaps(REASONS[name], inWords)
	return said ? `${sentence}: ${sentenceOf(said)}` : sentence
}

/** The sentence of a reason, for code that needs only the text. */
export const reasonText = <Name extends ReasonName>(
	name: Name,
	...gaps: GapArgs<(typeof REASONS)[Name], Gaps>
): string => sentenceOf(reason(name, ...gaps))
