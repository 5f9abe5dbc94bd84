/*
 * Gathers the vendor's adapter factories in one table by kind of output, where `audio` means
 * speech and `music` has a factory of its own.
 */
import type { VendorAdapters } from '../contract'
import { createMinimaxMusicAdapter, createMinimaxSpeechAdapter } from './audio'
import { createMinimaxImageAdapter } from './image'
import { createMinimaxTextAdapter } from './text'
import { createMinimaxVideoAdapter } from './video'

export const minimax: VendorAdapters = {
	image: createMinimaxImageAdapter,
	text: createMinimaxTextAdapter,
	video: createMinimaxVideoAdapter,
	audio: createMinimaxSpeechAdapter,
	music: createMinimaxMusicAdapter,
}
