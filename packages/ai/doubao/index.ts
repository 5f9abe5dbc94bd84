/*
 * Offers Doubao's factories for images and films, and none for text.
 */
import type { VendorAdapters } from '../contract'
import { createDoubaoImageAdapter } from './image'
import { createDoubaoVideoAdapter } from './video'

export const doubao: VendorAdapters = { image: createDoubaoImageAdapter, video: createDoubaoVideoAdapter }
