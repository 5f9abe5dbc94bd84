import type { VendorAdapters } from '../contract'
import { createMinimaxImageAdapter } from './image'
import { createMinimaxTextAdapter } from './text'
import { createMinimaxVideoAdapter } from './video'

export const minimax: VendorAdapters = {
	image: createMinimaxImageAdapter,
	text: createMinimaxTextAdapter,
	video: createMinimaxVideoAdapter,
}
