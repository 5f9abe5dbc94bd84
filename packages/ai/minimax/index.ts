import type { VendorAdapters } from '../contract'

export const minimax: VendorAdapters = {}
