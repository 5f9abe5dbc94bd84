import type { VendorAdapters } from '../contract'
import { createMinimaxImageAdapter } from './image'
import { createMinimaxTextAdapter } from './text'

export const minimax: VendorAdapters = { image: createMinimaxImageAdapter, text: createMinimaxTextAdapter }
