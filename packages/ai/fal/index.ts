/*
 * Gathers fal's picture adapter, 3-D adapter and key request into one object for callers.
 */
import type { VendorAdapters } from '../contract'
import { askFalWithKey } from './askWithKey'
import { createFalImageAdapter } from './image'
import { createFal3dAdapter } from './threeD'

export const fal: VendorAdapters = {
	image: createFalImageAdapter,
	threed: createFal3dAdapter,
	askWithKey: askFalWithKey,
}
