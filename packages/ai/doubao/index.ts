import type { VendorAdapters } from '../contract'
import { createDoubaoImageAdapter } from './image'

export const doubao: VendorAdapters = { image: createDoubaoImageAdapter }
