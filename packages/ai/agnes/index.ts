import type { VendorAdapters } from '../contract'
import { createAgnesImageAdapter } from './image'
import { createAgnesTextAdapter } from './text'

export const agnes: VendorAdapters = { image: createAgnesImageAdapter, text: createAgnesTextAdapter }
