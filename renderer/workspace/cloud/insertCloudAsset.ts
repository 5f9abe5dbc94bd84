import { type CanvasNode, type NodeData, newNodeId, type Point } from '#shared'
import { translateStored } from '../../app/locale'
import { createNode } from '../../canvas/registry/nodeRegistry'
import { findFreePlace } from '../../canvas/schemas/findFreeSlot'
import { normalizeNode } from '../../canvas/schemas/normalizeNode'
import { setSelectedNodeIds, useCanvas } from '../../canvas/store'
import { layerForNewNodes, viewCentre } from '../../canvas/workspace/actions/place'
import { showToast } from '../../canvas/workspace/feedback'
import { edit } from '../../canvas/workspace/steps'
import type { CloudAssetRef } from './cloudAsset'

const WIDTH = 220

/** The node that shows a file of a bucket, and lends it to others. */
export function cloudAssetNode(asset: CloudAssetRef, place: Point, layerId: string): CanvasNode {
	const { name, category } = asset
	const template = createNode('asset_library', newNodeId(), place)
	const height = category === 'video' ? 148 : 200
	const data = { ...template.data, ...cloudAssetData(asset) }
	return normalizeNode({ ...template, label: name, width: WIDTH, height, layerId, data })
}

function cloudAssetData({ configId, key, mime, category, url, urlExpiresAt }: CloudAssetRef): NodeData {
	const isMedia = category !== 'doc'
	// Films are played from the bucket itself, so that their address ends also where others never do.
	const isExpiryKnown = urlExpiresAt !== null || category !== 'video'
	return {
		fileIds: isMedia ? [url] : [],
		kinds: isMedia ? [category] : [],
		...(isMedia && { [`${category}Url`]: url }),
		source: 'cloud',
		...(configId && { storageConfigId: configId }),
		storageKey: key,
		storageMime: mime,
		...(isExpiryKnown && { urlExpiresAt }),
	}
}

/** Puts a file into the middle of the view, beside what lies there. The library stays open for the next one. */
export function insertCloudAsset(asset: CloudAssetRef): void {
	const { nodes } = useCanvas.getState()
	const { x, y } = viewCentre()
	const node = cloudAssetNode(asset, { x: 0, y: 0 }, layerForNewNodes())
	const { width, height } = node
	const place = findFreePlace({ x: x - width / 2, y: y - height / 2, width, height }, nodes)
	edit({ nodes: [...nodes, { ...node, ...place }] })
	setSelectedNodeIds([node.id])
	showToast(translateStored('cloudTab.inserted', { name: asset.name }), 'success')
}
