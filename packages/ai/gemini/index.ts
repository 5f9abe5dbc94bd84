/*
 * Bundles the factories for pictures, texts and films into the one object that describes this
 * vendor's adapters.
 */
import type { VendorAdapters } from '../contract'
import { createGeminiImageAdapter } from './image'
import { createGeminiTextAdapter } from './text'
import { createGeminiVideoAdapter } from './video'

export const gemini: VendorAdapters = {
	image: createGeminiImageAdapter,
	text: createGeminiTextAdapter,
	video: createGeminiVideoAdapter,
	readsMedia: true,
}
