/*
 * Draws the style that applies to a node as a small round picture with a name, and opens the
 * library for that node on a click. `styleCarrier` finds the node that holds the style, and that
 * node's data goes through `StyleTag` to the picture and the text. No state is kept here, so the
 * chip follows the node and board it is given.
 */
import { Palette } from 'lucide-react'
import { type CanvasNode, styleCarrier } from '#shared'
import { openLibraryFor } from '../../canvas/workspace/actions/openPanels'
import { useLocale } from '../../core/locale'
import { Button } from '../../ui'
import { textOf } from '../nodeFields'
import type { WiredNodes } from '../references/upstreamAssets'
import { StyleCover } from './StyleCover'

/**
 * A style node without a usable `styleName` goes by its own label.
 */
export const styleNameOf = ({ data, label }: CanvasNode): string => textOf(data?.styleName) ?? label

/** The picture of a style node, and its name. */
export function StyleTag({ style }: { style: CanvasNode }) {
	const name = styleNameOf(style)
	return (
		<>
			<StyleCover
				id={textOf(style.data?.presetId)}
				name={name}
				url={textOf(style.data?.coverAssetUrl)}
				width={20}
				className="-ml-1 size-5 shrink-0 rounded-full text-[9px]"
			/>
			<span className="truncate">{name}</span>
		</>
	)
}

/** A button that shows the style wired into a node, and opens the library to choose another one. */
export function StyleChip({ node, board }: { node: CanvasNode; board: WiredNodes }) {
	const { t } = useLocale()
	const carrier = styleCarrier(node, board)
	// `styleCarrier` can hand back the node itself. That counts as no wired style, so the tooltip
	// is left out and the palette icon with the general label is shown.
	const style = carrier === node ? undefined : carrier
	return (
		<Button
			data-tooltip={style && t('node.overlay.style.applied', { name: styleNameOf(style) })}
			onClick={() => openLibraryFor(node.id)}
			className="max-w-44 rounded-full border-transparent bg-secondary"
		>
			{style ? (
				<StyleTag style={style} />
			) : (
				<>
					<Palette />
					{t('node.overlay.chip.style')}
				</>
			)}
		</Button>
	)
}
