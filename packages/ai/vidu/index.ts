/*
 * Offers Vidu for films only, through the one adapter named here.
 */
import type { VendorAdapters } from '../contract'
import { createViduVideoAdapter } from './video'

export const vidu: VendorAdapters = { video: createViduVideoAdapter }
