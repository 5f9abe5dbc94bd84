/*
 * Lays out styles as a grid of cards and opens the detail dialog for one of them. Each style
 * passes through `styleIn` before it reaches a card or the dialog, so what is applied or dragged
 * carries the texts that the user sees. A card applies its style through `LibraryHost` or packs it
 * into a drag, while its info button only reports back to the grid, which holds the opened id.
 */
import { Info } from 'lucide-react'
import { type DragEvent, use, useState } from 'react'
import type { StylePreset } from '#shared'
import { STYLE_DRAG_MIME } from '../../canvas/pointer/surfaceHandlers'
import { encodeStyleDrag } from '../../canvas/styles/stylePreset'
import { type Locale, useLocale } from '../../core/locale'
import { StyleCover } from '../../nodes/styles/StyleCover'
import { Badge, IconButton } from '../../ui'
import { LibraryHost } from './libraryHost'
import { StyleDetail } from './StyleDetail'
import { styleCategoryLabel, styleIn } from './styleTexts'

/**
 * Only the width handed to `StyleCover`. The card itself is as wide as its grid column, which is
 * at least 190px.
 */
const COVER_WIDTH = 250

export function StyleGrid({ styles }: { styles: readonly StylePreset[] }) {
	const { locale } = useLocale()
	// Keeps the id instead of the style, so the dialog shows the current entry of `styles` after a
	// reload. When the style leaves the list, through a deletion or a filter, `find` gives
	// undefined and the dialog goes away.
	const [openedId, setOpenedId] = useState<string>()
	const opened = styles.find(({ id }) => id === openedId)
	return (
		<>
			<ul className="grid grid-cols-[repeat(auto-fill,minmax(190px,1fr))] gap-x-3.5 gap-y-4">
				{styles.map((style) => (
					<StyleCard
						key={style.id}
						style={styleIn(locale, style)}
						locale={locale}
						onOpen={() => setOpenedId(style.id)}
					/>
				))}
			</ul>
			{opened && <StyleDetail style={styleIn(locale, opened)} onClose={() => setOpenedId(undefined)} />}
		</>
	)
}

interface StyleCardProps {
	style: StylePreset
	locale: Locale
	onOpen(): void
}

/** A click applies the style to the canvas. The card can also be dragged there. */
function StyleCard({ style, locale, onOpen }: StyleCardProps) {
	const { t } = useLocale()
	const { applyStyle } = use(LibraryHost)
	const { id, name, nameEn, coverAssetUrl, category, builtin } = style
	const drag = (event: DragEvent) => {
		// The whole style travels in the drag under its own MIME type, so a drop target has to
		// read that same type and needs no lookup by id.
		event.dataTransfer.setData(STYLE_DRAG_MIME, encodeStyleDrag(style))
		event.dataTransfer.effectAllowed = 'copy'
	}
	// Carries its own separator, because it directly follows the category label: “ · Ink” for a
	// style shown as “水墨”, and nothing when both names are equal.
	const otherName = nameEn && nameEn !== name ? ` · ${nameEn}` : ''
	return (
		<li className="group relative">
			<button
				type="button"
				draggable
				onDragStart={drag}
				aria-description={t('assetLibrary.apply.button')}
				onClick={() => applyStyle(style)}
				className="block w-full rounded-lg text-left"
			>
				<span className="relative block aspect-4/3 overflow-hidden rounded-lg border">
					<StyleCover id={id} name={name} url={coverAssetUrl} width={COVER_WIDTH} />
					<span
						aria-hidden
						className="absolute inset-0 flex flex-col items-center justify-center bg-black/55 text-white opacity-0 transition-opacity group-focus-within:opacity-100 group-hover:opacity-100"
					>
						<span className="font-medium">{t('assetLibrary.apply.button')}</span>
						<span className="text-white/80 text-xs">{t('assetLibrary.drag.hint')}</span>
					</span>
				</span>
				<span className="mt-2 block truncate px-0.5 font-medium">{name}</span>
				<span className="flex items-center gap-1.5 px-0.5">
					<span className="truncate text-muted-foreground text-xs">
						{styleCategoryLabel(category, locale)}
						{otherName}
					</span>
					{builtin && <Badge className="ml-auto">{t('assetLibrary.builtin.badge')}</Badge>}
				</span>
			</button>
			<IconButton
				size="sm"
				label={t('assetLibrary.detail.tooltip')}
				aria-description={name}
				onClick={onOpen}
				className="absolute top-1.5 right-1.5 bg-black/55 text-white not-disabled:hover:bg-black/75 not-disabled:hover:text-white"
			>
				<Info />
			</IconButton>
		</li>
	)
}
