import { isContainer } from '#shared'
import { FrameView } from './FrameView'
import { GroupView } from './GroupView'
import type { NodeViews } from './nodeViews'
import { PlainNode } from './PlainNode'

interface NodeListProps {
	/** The id of the container whose nodes these are. */
	container: string
	views: NodeViews
	/** The revision of the node registry. A new one draws all nodes again, because their types may have new bodies. */
	registry: number
}

/** The nodes in one container, and in the containers among them. */
export const NodeList = ({ container, views, registry }: NodeListProps) =>
	views.get(container)?.map((view) => {
		const { id, type } = view.node
		if (!isContainer(view.node)) return <PlainNode key={id} view={view} registry={registry} />
		const View = type === 'frame' ? FrameView : GroupView
		return (
			<View key={id} view={view}>
				{view.lodLevel < 2 && <NodeList container={id} views={views} registry={registry} />}
			</View>
		)
	})
