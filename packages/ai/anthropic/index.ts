/*
 * Offers text only, under the name that the catalog looks up.
 */
import type { VendorAdapters } from '../contract'
import { createAnthropicTextAdapter } from './text'

export const anthropic: VendorAdapters = { text: createAnthropicTextAdapter }
