/*
 * Collects DashScope's factories for images, texts and films under the kinds by which they are
 * looked up.
 */
import type { VendorAdapters } from '../contract'
import { createDashscopeImageAdapter } from './image'
import { createDashscopeTextAdapter } from './text'
import { createDashscopeVideoAdapter } from './video'

export const dashscope: VendorAdapters = {
	image: createDashscopeImageAdapter,
	text: createDashscopeTextAdapter,
	video: createDashscopeVideoAdapter,
}
