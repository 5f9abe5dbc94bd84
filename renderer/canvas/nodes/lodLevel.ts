/** 0 draws a node with its body, 1 as a card that sums it up, 2 as a chip, which is a box with a dot and the name. */
export type LodLevel = 0 | 1 | 2

const CARD_ZOOM = 0.4
/** Below this zoom, a node shows no picture. */
export const CHIP_ZOOM = 0.2

export const lodLevelAt = (zoom: number): LodLevel => (zoom < CHIP_ZOOM ? 2 : zoom < CARD_ZOOM ? 1 : 0)
