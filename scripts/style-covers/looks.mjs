import { DRAWN_LOOKS } from './drawnLooks.mjs'
import { FILM_LOOKS } from './filmLooks.mjs'

/** The look of each built-in style by the style's id: the scene's props, its colours and light, and the effects. */
export const LOOKS = { ...FILM_LOOKS, ...DRAWN_LOOKS }
