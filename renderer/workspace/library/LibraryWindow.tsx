/*
 * Shows the library tabs in a window of their own and provides, through `LibraryHost`, what
 * happens when the user picks something. Assets and styles take the same path: `add` commits a new
 * node to the shared board and then reports success.
 */
import { type ComponentProps, useEffect, useMemo } from 'react'
import { type CanvasNode, type Point, pickLayerForNodes } from '#shared'
import { newStyleNode } from '../../canvas/styles/newStyleNode'
import { useLocale } from '../../core/locale'
import { closeOnEscape, closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { useSharedBoard } from '../../frame/windows/useSharedBoard'
import { toast } from '../../ui'
import { cloudAssetNode } from '../cloud/insertCloudAsset'
import { LibraryTabs } from './LibraryTabs'
import { LibraryHost } from './libraryHost'

/**
 * The x and y, in pixels, at which a node would land on an empty board.
 */
const FIRST_PLACE_PX = 200
const STEP_PX = 24

/** The library in a window of its own: what people pick there goes to the open canvas. */
export function LibraryWindow() {
	const { t } = useLocale()
	const { commit } = useSharedBoard()
	useEffect(() => {
		document.title = `Vellora · ${t('node.overlay.library.label')}`
	}, [t])
	useEffect(closeOnEscape, [])

	const host = useMemo((): ComponentProps<typeof LibraryHost>['value'] => {
		// `make` builds the node inside the commit, because its place and layer depend on the
		// current board.
		const add = async (name: string, make: (place: Point, layerId: string) => CanvasNode) => {
			const isSaved = await commit((board) => {
				const { nodes, layers } = board
				// Each node on the board shifts the next one diagonally, so that several picks in
				// a row don't hide each other. With 3 nodes, the new one lands at 200 + 24 × 3 =
				// 272 on both axes.
				const at = FIRST_PLACE_PX + STEP_PX * nodes.length
				return { ...board, nodes: [...nodes, make({ x: at, y: at }, pickLayerForNodes(undefined, layers))] }
			})
			// The message waits for the commit and is left out if that reports no success.
			if (isSaved) toast(t('cloudTab.inserted', { name }), 'success')
		}
		return {
			insertAsset: (asset) => void add(asset.name, (place, layerId) => cloudAssetNode(asset, place, layerId)),
			applyStyle: (style) => void add(style.name, (place, layerId) => newStyleNode(style, layerId, place)),
		}
	}, [commit, t])
	return (
		<LibraryHost value={host}>
			<main className="flex h-full flex-col">
				<LibraryTabs onClose={closeRoleWindow} />
			</main>
		</LibraryHost>
	)
}
