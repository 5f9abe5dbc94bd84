import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { type CanvasNode, lookOf, type WiredNodes } from '#shared'
import { useCanvas } from '../canvas/store'
import { sourceNodes, upstreamAssetOf } from '../nodes/references/upstreamAssets'
import type { ExtractedImage } from './references'

/**
 * What is wired into the script nodes of the canvas. All these nodes count, because they show the same storyboard. If
 * several styles are wired in, the first one is used.
 */
export interface StoryMaterial {
	style: CanvasNode | undefined
	/** The style's text, which is appended to each prompt. */
	styleLine: string | undefined
	/** The style's pictures, which are references for the storyboard's pictures. */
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

/**
 * Appends the style's text to the prompt of a film. The page does this before it orders the film, because it compares
 * the whole prompt with that of a failed film to see whether it can retry the failed job.
 */
export const inStyle = (prompt: string, styleLine: string | undefined): string =>
	styleLine ? `${prompt.trim()}\n${styleLine}` : prompt

/**
 * The material at this moment. Async functions read it before their first `await`, because the user may change it
 * meanwhile.
 */
export const materialNow = (): StoryMaterial => collect(wiredNodes(useCanvas.getState()))

export function useStoryMaterial(): StoryMaterial {
	const wired = useCanvas(useShallow(wiredNodes))
	return useMemo(() => collect(wired), [wired])
}
