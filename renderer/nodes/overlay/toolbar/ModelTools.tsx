/*
 * Draws the tools for a 3D model node, and a list of its animation clips if the model is a glTF
 * file. The clip names are read from the file and stored in the node's data, so the list is drawn
 * from the node and not from component state. A choice in the list is stored there too, as
 * `clipIndex`.
 */
import { useEffect } from 'react'
import { type CanvasNode, nodeDisplayName } from '#shared'
import { changeNodeData } from '../../../canvas/workspace/actions/changeBoard'
import { amendNode } from '../../../canvas/workspace/steps'
import { knownName, useLocale } from '../../../core/locale'
import { Select, ToolbarDivider } from '../../../ui'
import { SaveButton } from '../../assets/SaveButton'
import { isGltfUrl, readGltfClipNames } from '../../model3d/gltfFile'
import { formatOf } from '../../model3d/modelFiles'
import { textOf, textsOf, withData } from '../../nodeFields'
import { DuplicateButton } from './DuplicateButton'
import { InfoButton } from './InfoButton'
import { UploadButton } from './MediaTools'

export function ModelTools({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const { data = {}, label } = node
	const url = textOf(data.modelUrl)
	return (
		<>
			<UploadButton node={node} kind="model3d" />
			{url && <SaveButton url={url} name={nodeDisplayName(node)} />}
			<InfoButton
				kind="model3d"
				facts={[
					[t('node.overlay.model3d.info.name'), label],
					[t('node.overlay.model3d.info.status'), t(`node.overlay.model3d.info.status.${url ? 'ready' : 'pending'}`)],
					[t('node.overlay.model3d.info.format'), (url ? formatOf(url) : (textOf(data.format) ?? 'glb')).toUpperCase()],
					[t('node.overlay.model3d.info.model'), knownName(textOf(data.model) ?? '—')],
					[t('node.overlay.model3d.info.fileName'), textOf(data.modelName)],
					[t('node.overlay.model3d.info.fileSize'), textOf(data.modelSize)],
				]}
			/>
			{url && isGltfUrl(url) && <ClipList node={node} url={url} />}
			<ToolbarDivider />
			<DuplicateButton node={node} />
		</>
	)
}

function ClipList({ node: { id, data = {} }, url }: { node: CanvasNode; url: string }) {
	const { t } = useLocale()
	// An empty array counts as read too, so a file without clips isn't opened again.
	const isRead = Array.isArray(data.clipNames)
	useEffect(() => {
		if (isRead) return
		// The reading can outlast the model: if the node has another `modelUrl` by then, the node
		// is returned unchanged and the names are dropped.
		readGltfClipNames(url).then(
			(clipNames) =>
				amendNode(id, (node) => (node.data?.modelUrl === url ? { ...node, ...withData(node, { clipNames }) } : node)),
			() => {}, // it is read again when the node is next selected
		)
	}, [id, url, isRead])

	// The rest pose is put before these names, so each option's value is its index less one: `-1`
	// for the rest pose, `0` for the first clip, `1` for the second. A node without `clipIndex`
	// shows the first clip.
	const names = textsOf(data.clipNames)
	if (names.length === 0) return null
	return (
		<Select
			label={t('canvas.model3dClip')}
			className="max-w-44 border-transparent bg-transparent"
			value={String(data.clipIndex ?? 0)}
			options={[t('canvas.model3dRestPose'), ...names].map((label, index) => ({ value: String(index - 1), label }))}
			onChange={(value) => changeNodeData(id, { clipIndex: Number(value) })}
		/>
	)
}
