import type { VendorAdapters } from '../contract'

export const doubao: VendorAdapters = {}
