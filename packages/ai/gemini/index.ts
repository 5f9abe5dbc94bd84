import type { VendorAdapters } from '../contract'
import { createGeminiImageAdapter } from './image'
import { createGeminiTextAdapter } from './text'

export const gemini: VendorAdapters = { image: createGeminiImageAdapter, text: createGeminiTextAdapter }
