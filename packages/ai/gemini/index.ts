import type { VendorAdapters } from '../contract'

export const gemini: VendorAdapters = {}
