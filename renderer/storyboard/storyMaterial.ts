import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { type CanvasNode, lookOf, type WiredNodes } from '#shared'
import { useCanvas } from '../canvas/store'
import { sourceNodes, upstreamAssetOf } from '../nodes/references/upstreamAssets'
import type { ExtractedImage } from './references'

/** What is wired into the storyboard: it doesn't matter into which of the canvas's script nodes, as all show the same one. */
export interface StoryMaterial {
	style: CanvasNode | undefined
	/** Its words, which follow each prompt. */
	styleLine: string | undefined
	/** That it lends to pictures. */
	stylePictures: ExtractedImage[]
	pictures: ExtractedImage[]
}

const wiredNodes = (board: WiredNodes): CanvasNode[] => [
	...new Set(board.nodes.filter(({ type }) => type === 'script').flatMap(({ id }) => sourceNodes(id, board))),
]

function collect(wired: readonly CanvasNode[]): StoryMaterial {
	const style = wired.find(({ type }) => type === 'style')
	const look = style && lookOf(style)
	return {
		style,
		styleLine: look?.line,
		stylePictures: look?.pictures.map((assetUrl) => ({ assetUrl, name: '' })) ?? [],
		pictures: wired.flatMap((source) => {
			const asset = upstreamAssetOf(source)
			return asset?.kind === 'image' ? [{ assetUrl: asset.assetUrl, name: source.name?.trim() || source.label }] : []
		}),
	}
}

/** Joined here, as the prompt of a failed film tells whether the same is asked for again. */
export const inStyle = (prompt: string, styleLine: string | undefined): string =>
	styleLine ? `${prompt.trim()}\n${styleLine}` : prompt

/** What takes time notes it at the beginning. */
export const materialNow = (): StoryMaterial => collect(wiredNodes(useCanvas.getState()))

export function useStoryMaterial(): StoryMaterial {
	const wired = useCanvas(useShallow(wiredNodes))
	return useMemo(() => collect(wired), [wired])
}
