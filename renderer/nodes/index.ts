import { registerMediaBody, registerNodeBars, registerNodeBody } from '../canvas/registry/nodeRegistry'
import { ImageNodeBody } from './bodies/ImageNodeBody'
import { NGridNodeBody } from './bodies/NGridNodeBody'
import { UploadNodeBody } from './bodies/UploadNodeBody'
import { VideoNodeBody } from './bodies/VideoNodeBody'
import { NodeBars, TYPES_WITH_BARS } from './overlay/NodeBars'
import { TextNodeBody } from './text/TextNodeBody'

/** Gives the canvas what the built-in nodes show. */
export function registerNodes(): void {
	registerMediaBody('image', ImageNodeBody)
	registerMediaBody('video', VideoNodeBody)
	registerMediaBody('text', TextNodeBody)
	registerNodeBody('ngrid_image', NGridNodeBody)
	registerNodeBody('uploadAsset', UploadNodeBody)
	for (const type of TYPES_WITH_BARS) registerNodeBars(type, NodeBars)
}

export { followRuns } from './generation/runs'
export { promptOnEnter } from './overlay/promptOnEnter'
