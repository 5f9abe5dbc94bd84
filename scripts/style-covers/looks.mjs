import { DRAWN_LOOKS } from './drawnLooks.mjs'
import { FILM_LOOKS } from './filmLooks.mjs'

/** The scene's props, its colours and light, and what is done to the picture after that. By the style's id. */
export const LOOKS = { ...FILM_LOOKS, ...DRAWN_LOOKS }
