/*
 * Fills the canvas's registries with the components and functions that nodes need, so that the
 * canvas can work with node types without importing them from here. `registerNodes` first goes
 * through the built-in kinds, then adds shared hooks, and then bodies for single types. The
 * exports at the end are handed on to callers and are not run by `registerNodes`.
 */
import {
	registerBuiltinUi,
	registerDefinedUi,
	registerDrafts,
	registerMentionKeeper,
	registerNodeBody,
	registerNodeRuntime,
	registerRunsForCopies,
} from '../canvas/registry/nodeRegistry'
import { NGridNodeBody } from './bodies/NGridNodeBody'
import { UploadNodeBody } from './bodies/UploadNodeBody'
import { landComposite } from './composite/landComposite'
import { VideoCompositeBody } from './composite/VideoCompositeBody'
import { ContributedTools } from './defined/ContributedTools'
import { DefinedNodeBars } from './defined/DefinedNodeBars'
import { GenericNodeBody } from './defined/GenericNodeBody'
import { PortNodeBody } from './defined/PortNodeBody'
import { registerLanding } from './generation/runs'
import { audio } from './kinds/audio'
import { composer, flow, library } from './kinds/flow'
import { image } from './kinds/image'
import { model3d } from './kinds/model3d'
import { music } from './kinds/music'
import { registerNodeKind } from './kinds/nodeKinds'
import { text } from './kinds/text'
import { video } from './kinds/video'
import { isBlank } from './overlay/isBlank'
import { NodeBars } from './overlay/NodeBars'
import { withDraft } from './overlay/promptState'
import { noteCopies, withMentionsInPiece } from './prompt/followMentions'
import { PublishForm } from './publish/PublishForm'
import { runsForCopy } from './publish/publishData'
import { publishRuntime } from './publish/publishRuntime'
import { StyleNodeBody } from './styles/StyleNodeBody'

/** Tells the canvas what nodes show, take and make. `renderer/storyboard/` registers the script node. */
export function registerNodes(): void {
	for (const kind of [text, image, video, audio, music, model3d, flow, library, composer]) {
		// The kind itself goes to `nodeKinds`, while its interface goes to the canvas registry
		// once for each of its types, so a new type in `kind.types` needs no line here. A kind
		// without `Tools` is registered without bars.
		registerNodeKind(kind)
		for (const type of kind.types) {
			registerBuiltinUi(type, { Body: kind.Body, Bars: kind.Tools && NodeBars, isBlank })
		}
	}
	registerDrafts(withDraft)
	registerMentionKeeper({ beforeCopies: noteCopies, inPiece: withMentionsInPiece })
	registerDefinedUi({
		GenericBody: GenericNodeBody,
		PortBody: PortNodeBody,
		Bars: DefinedNodeBars,
		AddedTools: ContributedTools,
	})
	// `NGridNodeBody` is registered here too, because nodes with a registered body keep their size at any aspect ratio.
	registerNodeBody('ngrid_image', NGridNodeBody)
	// The three registrations for `publish` share one key: what the node shows, how it runs, and
	// what a copy keeps of its runs. A changed type name has to be changed in all of them.
	registerNodeBody('publish', PublishForm)
	registerNodeRuntime('publish', publishRuntime)
	registerRunsForCopies('publish', runsForCopy)
	registerNodeBody('style', StyleNodeBody)
	registerNodeBody('uploadAsset', UploadNodeBody)
	registerNodeBody('video_composite', VideoCompositeBody)
	// This goes to `generation/runs`, not to the canvas registry like the body above.
	registerLanding('video_composite', landComposite)
}

export { followExpiringUrls } from './assets/refreshExpiringUrls'
export { followRetries } from './generation/followRetries'
export { followRuns } from './generation/runs'
export { promptOnEnter, promptOnOpening } from './overlay/promptOnEnter'
export { recoverDrafts } from './overlay/promptState'
export { followMentions } from './prompt/followMentions'
export { followPublishRuns } from './publish/publishRuns'
