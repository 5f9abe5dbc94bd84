/*
 * Gathers the Agnes adapter factories under the vendor type's name, by which the catalog looks
 * them up.
 */
import type { VendorAdapters } from '../contract'
import { createAgnesImageAdapter } from './image'
import { createAgnesTextAdapter } from './text'
import { createAgnesVideoAdapter } from './video'

export const agnes: VendorAdapters = {
	image: createAgnesImageAdapter,
	text: createAgnesTextAdapter,
	video: createAgnesVideoAdapter,
}
