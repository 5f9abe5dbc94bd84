import type { VendorAdapters } from '../contract'
import { createDashscopeTextAdapter } from './text'
import { createDashscopeVideoAdapter } from './video'

export const dashscope: VendorAdapters = { text: createDashscopeTextAdapter, video: createDashscopeVideoAdapter }
