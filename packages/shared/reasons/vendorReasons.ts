import { filmReasons } from './filmReasons'

/**
 * The names that the gap `api` may hold, besides the names of the vendors' records. `findReason` accepts no others, so
 * that a vendor's message isn't taken for one of the app's reasons.
 */
export const API_NAMES = [
	'Agnes',
	'Agnes-AI',
	'Agnes-Video',
	'Anthropic',
	'CogVideoX',
	'Custom',
	'DashScope',
	'Doubao',
	'fal',
	'Gemini',
	'MiniMax',
	'Ollama',
	'OpenAI',
	'Qwen',
	'Seedance',
	'Veo',
	'Vidu',
	'Yuanbao',
	'Zhipu',
]
/** One of `API_NAMES`, or the name of a vendor's record. `findReason` doesn't recognise reasons with other names. */
export type ApiName = string

/** The texts that may follow the name of an API, to say what was ordered there. */
export const API_PARTS = [
	'text',
	'image',
	'video',
	'images/generations',
	'generation',
	'result',
	'speech synthesis',
	'music',
	'3D',
	'mesh',
]
/** An `ApiName`, alone or with `API_PARTS` after it: "MiniMax image generation". */
export type Api = string

/** Shortens "MiniMax image generation" to "MiniMax", because the user needs only the name. */
export const shortApi = (api: Api): string => api.replace(new RegExp(`(?: (?:${API_PARTS.join('|')}))+$`), '')

/** Why an adapter got no result. */
export const vendorReasons = {
	refused: '{api} HTTP {status}',
	failed: '{api} failed',
	failedWith: '{api} failed ({code})',
	needsHost: '{api} provider requires an apiHost (baseURL) — configure it in provider settings',
	needsHostLike: '{api} provider requires a baseURL (e.g. {example}) — configure it in provider settings',
	needsKey: '{api} provider requires an API key',
	keyNeeded: '{api} requires an API key',
	agnesNeedsHost:
		'Agnes text generation requires an API Host (baseURL) — please fill in the endpoint URL in Settings → AI Providers → Agnes',
	customNeedsHost:
		'Custom vendor text generation requires an API Host (baseURL) — please fill in the endpoint URL in Settings → AI Providers',
	badHeader:
		'The header "{header}" holds characters that cannot be sent. Please check the provider\'s API key and headers.',

	needsPlan: 'This {api} key has no paid plan, which the model needs. Switch on billing at {page} and try again.',
	noCredit: 'The {api} account has no credit left. Top it up at {page} and try again.',
	promptTooLong: 'The prompt is too long for {model}. Please cut it to about {limit} characters.',
	skillsTooLong: 'The chosen skills make the prompt too long for {model}. Take them out and try again.',

	noText: 'Empty text response from {api}',
	noReply: 'Empty response from {api}',
	blocked: 'Blocked by {api}',
	onlyWords: 'No image returned. Model said',
	onlyWordsForFilm: 'No film returned. Model said',
	noPicture: 'No image in {api} response',
	noData: '{api} returned no {data}',
	brokenAudio: '{api} audio hex length is not even, cannot decode',
	noReason: 'unknown error',
	unknown: 'unknown',
	onlyFromText: '{api} image-01 only supports text-to-image (t2i), not image-to-image (i2i)',
	neitherData: '{api} returned neither b64_json nor url',
	noResults: '{api} returned empty image results',
	downloadFailed: '{api} download failed ({code})',

	openInConsole:
		'{model} is not open to this account. Open it in the console of Volcengine Ark; Seedance 2 also needs a balance of ¥200 or a plan',
	notSubmitted: '{api} submit failed',
	submitFailed: '{api} submit failed (HTTP {status})',
	submitUnanswered: '{api} submit failed (POST {url})',
	notTaken: '{api} submit failed ({code})',
	largeOrderUnanswered: '{api} video request failed (POST {url}, body {size} KB)',
	noTaskId: '{api} submission did not return video_id / task_id',
	busy: '{api} upstream busy (HTTP {status})',
	upstreamError: '{api} upstream error (HTTP {status})',
	pollFailed: '{api} poll failed (HTTP {status})',
	pollingFailed: '{api} polling failed (HTTP {status})',
	keyRejected: '{api} rejected the credentials (HTTP {status}) — re-enter the API key',
	keyNotTaken: '{api} rejected the credentials (HTTP {status}) — check the API key',
	reportedFail: '{api} reported Fail',
	reported: '{api} reported {state}',
	unknownStatus: 'Unknown {api} status',
	otherStatus: 'Unknown {api} status {state}',
	unknownState: 'Unknown {api} state {state}',
	statusOf: '{api} status {status}',
	stateOf: '{api} status "{state}"',
	errorCode: '{api} error {code}',
	expired: '{api} timed out',
	expiredWith: '{api} timed out ({code})',
	relayError: '{api} relay error',
	queryFailed: '{api} result query failed (HTTP {status})',
	queryUnanswered: '{api} result query failed (network)',
	resultPollFailed: '{api} fetchResult poll failed (HTTP {status})',
	resultNotFetched: '{api} response fetch failed ({code})',
	noMesh: '{api} response carried no mesh URL (keys: {keys})',
	filmNotLoaded: 'Download failed (HTTP {status})',
	resultLacks: '{api} missing {member}',
	filmWithoutUrl: '{api} task succeeded but {member} missing ({state})',
	completedWithoutLink: '{api} task completed but returned no video URL. {answer}',
	noFilmLink: '{api} result is missing video URL. {answer}',
	noFilmUrl: '{api} succeeded but video_url missing',

	...filmReasons,
} as const
