import type { VendorAdapters } from '../contract'
import { createFalImageAdapter } from './image'

export const fal: VendorAdapters = { image: createFalImageAdapter }
