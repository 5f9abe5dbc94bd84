export * from './catalog'
export type * from './contract'
export * from './defaultModels'
export * from './dispatch'
export { hideCredentials } from './hideCredentials'
export * from './hosts'
export {
	classifyHttpStatus,
	describeNetworkFailure,
	fetchWithRetry,
	PassingError,
	refusalIn,
	trimmedBase,
	vendorHeaders,
} from './http'
export { repeatSingles } from './imageAdapter'
export * from './inProcessTasks'
