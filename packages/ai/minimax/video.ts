import type { AdapterFactory, AsyncMediaAdapter, VideoRequest } from '../contract'
import { createH3VideoAdapter } from './h3Video'
import { createHailuoVideoAdapter } from './hailuoVideo'

/** The models before H3 are asked in another way. */
const isOld = (model: string): boolean => /hailuo|-01\b/i.test(model)

export const createMinimaxVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) =>
	(isOld(model) ? createHailuoVideoAdapter : createH3VideoAdapter)(context, model)
