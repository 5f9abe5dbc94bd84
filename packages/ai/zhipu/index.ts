import type { VendorAdapters } from '../contract'
import { createZhipuTextAdapter } from './text'
import { createZhipuVideoAdapter } from './video'

export const zhipu: VendorAdapters = { text: createZhipuTextAdapter, video: createZhipuVideoAdapter }
