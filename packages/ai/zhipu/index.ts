import type { VendorAdapters } from '../contract'
import { createZhipuVideoAdapter } from './video'

export const zhipu: VendorAdapters = { video: createZhipuVideoAdapter }
