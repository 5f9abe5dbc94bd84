import { type CanvasNode, reasonText } from '#shared'
import { nodeById, useCanvas } from '../../canvas/store'
import { translateStored } from '../../core/locale'
import { followUploads } from '../assets/nodeUploads'
import { sourcesToCome } from '../composite/compositeInputs'
import { nodesBeingRejoined } from '../composite/landComposite'
import { refuseFor, refuseWhileUploading } from '../generation/sources'
import { countedNames } from '../references/countedNames'
import { lentKinds, sourceNodes, type WiredNodes } from '../references/upstreamAssets'
import {
	assetsOfPost,
	type Film,
	type PostMedia,
	type PublishSettings,
	postMedia,
	publishSettings,
	upstreamMedia,
} from './publishData'

interface NodePost {
	settings: PublishSettings
	media: PostMedia
}

/** What the node would post now. The wires are read for this, because the node's `payload` may be out of date. */
export function readPost(nodeId: string): NodePost {
	const settings = publishSettings(nodeById(nodeId) ?? {})
	return {
		settings,
		media: postMedia(upstreamMedia(assetsOfPost(sourceNodes(nodeId, useCanvas.getState()))), settings),
	}
}

/** Calls back whenever what nodes would post may have changed. The returned function ends that. */
export function followPosts(listener: () => void): () => void {
	const stops = [
		useCanvas.subscribe((now, before) => (now.nodes !== before.nodes || now.edges !== before.edges) && listener()),
		followUploads(listener),
	]
	return () => {
		for (const stop of stops) stop()
	}
}

/** Picks the wired nodes that can give a film or a picture. */
export const postSources = (nodeId: string, board: WiredNodes): CanvasNode[] =>
	sourceNodes(nodeId, board).filter((source) => lentKinds(source).some((kind) => kind !== 'audio'))

/** Throws while a file of the post is being uploaded or made, or if a wired node lacks its film. */
export function refuseUnfinishedPost(nodeId: string): void {
	const board = useCanvas.getState()
	refuseWhileUploading(nodeId, board)
	const sources = postSources(nodeId, board)
	const { atWork, empty } = sourcesToCome(sources)
	refuseFor([...atWork, ...nodesBeingRejoined(sources, board)][0], 'source.atWork')
	// Without its film, only the cover would be posted, or the film of another node.
	const lacking = empty.find((source) => lentKinds(source)[0] === 'video')
	refuseFor(lacking, 'source.noFilm')
}

export function whySeveralFilms(films: readonly Film[]): string {
	const names = countedNames(films.map(({ title }) => title))
	return reasonText('severalFilms', { films: names.join(translateStored('node.publish.and')) })
}
