import { type CanvasNode, type NodeData, newNodeId, type Point } from '#shared'
import { createNode } from '../../canvas/registry/nodeRegistry'
import { findFreePlace } from '../../canvas/schemas/findFreeSlot'
import { normalizeNode } from '../../canvas/schemas/normalizeNode'
import { useCanvas } from '../../canvas/store'
import { uncoverNode } from '../../canvas/view/camera'
import { layerForNewNodes, viewCentre } from '../../canvas/workspace/actions/place'
import { showToast } from '../../canvas/workspace/feedback'
import { edit } from '../../canvas/workspace/steps'
import { translateStored } from '../../core/locale'
import type { CloudAssetRef } from './cloudAsset'

const WIDTH = 220
const GAP = 24
const MOST_IN_A_ROW = 8

/** Makes a node that shows a file of a bucket. Nodes that are wired to it can use the file. */
export function cloudAssetNode(asset: CloudAssetRef, place: Point, layerId: string): CanvasNode {
	const { name, category } = asset
	const template = createNode('asset_library', newNodeId(), place)
	const height = category === 'video' ? 148 : 200
	const data = { ...template.data, ...cloudAssetData(asset) }
	return normalizeNode({ ...template, label: name, width: WIDTH, height, layerId, data })
}

function cloudAssetData({ configId, key, mime, category, url, urlExpiresAt }: CloudAssetRef): NodeData {
	const isMedia = category !== 'doc'
	// `urlExpiresAt` is `null` if the bucket has a CDN, whose URLs never expire. But films always have URLs of the bucket
	// itself, which expire at a time that is unknown here.
	const isExpiryKnown = urlExpiresAt !== null || category !== 'video'
	return {
		fileIds: isMedia ? [url] : [],
		kinds: isMedia ? [category] : [],
		...(isMedia && { [`${category}Url`]: url }),
		// Stores the picture as the node's own reference too, as image nodes do.
		...(category === 'image' && { refFileIds: [url] }),
		source: 'cloud',
		...(configId && { storageConfigId: configId }),
		storageKey: key,
		storageMime: mime,
		...(isExpiryKnown && { urlExpiresAt }),
	}
}

/** Puts a file into the middle of the view, or beside what lies there. The library stays open for the next one. */
export function insertCloudAsset(asset: CloudAssetRef): void {
	const { nodes } = useCanvas.getState()
	const { x, y } = viewCentre()
	const node = cloudAssetNode(asset, { x: 0, y: 0 }, layerForNewNodes())
	const { width, height } = node
	const place = { x: x - width / 2, y: y - height / 2, width, height }
	for (let tries = 0; tries < MOST_IN_A_ROW && findFreePlace(place, nodes).y !== place.y; tries++)
		place.x += width + GAP
	edit({ nodes: [...nodes, { ...node, ...findFreePlace(place, nodes) }] })
	uncoverNode(node.id)
	showToast(translateStored('cloudTab.inserted', { name: asset.name }), 'success')
}
