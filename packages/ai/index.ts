export * from './catalog'
export type * from './contract'
export * from './dispatch'
export { fitImageRequest, fitVideoRequest, wantedOfFilm } from './fitRequests'
export { hideCredentials } from './hideCredentials'
export {
	assertNoPageIn,
	classifyHttpStatus,
	describeNetworkFailure,
	failedAnswer,
	fetchWithRetry,
	readBytes,
	refusalIn,
	TemporaryError,
	textOfPage,
	titleOfPage,
	trimmedBase,
	vendorHeaders,
	watchForSilence,
	whyUnsent,
} from './http'
export { repeatSingles } from './imageAdapter'
export * from './inProcessTasks'
export { joinAnswers, PartlyRefusedError } from './joinAnswers'
export * from './records'
export { refusalKindOf, VendorRefusal } from './refusals'
export { tryKey } from './tryKey'
