import type { VendorAdapters } from '../contract'
import { createDashscopeVideoAdapter } from './video'

export const dashscope: VendorAdapters = { video: createDashscopeVideoAdapter }
