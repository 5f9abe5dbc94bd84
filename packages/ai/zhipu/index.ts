/*
 * Gives Zhipu's adapters for pictures, text and films, each created by a factory of its own.
 */
import type { VendorAdapters } from '../contract'
import { createZhipuImageAdapter } from './image'
import { createZhipuTextAdapter } from './text'
import { createZhipuVideoAdapter } from './video'

export const zhipu: VendorAdapters = {
	image: createZhipuImageAdapter,
	text: createZhipuTextAdapter,
	video: createZhipuVideoAdapter,
}
