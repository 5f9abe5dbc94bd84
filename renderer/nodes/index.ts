import { registerMediaBody, registerNodeBody } from '../canvas/registry/nodeRegistry'
import { ImageNodeBody } from './bodies/ImageNodeBody'
import { NGridNodeBody } from './bodies/NGridNodeBody'
import { VideoNodeBody } from './bodies/VideoNodeBody'

/** Gives the canvas what the built-in nodes show. */
export function registerNodes(): void {
	registerMediaBody('image', ImageNodeBody)
	registerMediaBody('video', VideoNodeBody)
	registerNodeBody('ngrid_image', NGridNodeBody)
}

export { followRuns } from './generation/runs'
