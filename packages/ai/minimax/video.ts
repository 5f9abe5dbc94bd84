import type { AdapterFactory, AsyncMediaAdapter, VideoRequest } from '../contract'
import { createH3VideoAdapter } from './h3Video'
import { createHailuoVideoAdapter } from './hailuoVideo'

/** Whether the model is older than H3 and so needs the older API. */
const isOld = (model: string): boolean => /hailuo|-01\b/i.test(model)

export const createMinimaxVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) =>
	(isOld(model) ? createHailuoVideoAdapter : createH3VideoAdapter)(context, model)
