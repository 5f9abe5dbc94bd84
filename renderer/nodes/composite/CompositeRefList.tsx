import { Speech } from 'lucide-react'
import { cn } from '#shared'
import { useReorder } from '../../canvas/switcher/useReorder'
import { useLocale } from '../../core/locale'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import { GridInSight } from '../../ui'
import { KeepEvents } from '../bodies/KeepEvents'
import { ASSET_KIND_LOOKS } from '../prompt/assetKindLooks'
import type { UpstreamAsset } from '../references/upstreamAssets'
import { orderSources, sourceIn } from './orderSources'

const CHIP_SIZE_PX = 32
const GAP_PX = 6

interface CompositeRefListProps {
	nodeId: string
	assets: readonly UpstreamAsset[]
	/** The URLs of files that couldn't be read for the last result. */
	skippedUrls: ReadonlySet<string>
}

type Role = UpstreamAsset['kind'] | 'speech'
const roleOf = ({ kind, isSpoken }: UpstreamAsset): Role => (isSpoken ? 'speech' : kind)

/**
 * Lets the user reorder the files of several nodes. The files of a single node, such as a storyboard, keep its order.
 */
function useOrder(nodeId: string, assets: readonly UpstreamAsset[]) {
	const { items, rowProps } = useReorder(assets, async (ids) => orderSources(nodeId, ids))
	const isGiven = new Set(assets.map(({ id }) => sourceIn(id))).size < 2
	return { items, rowProps: isGiven ? undefined : rowProps }
}

/**
 * The files that are wired into a composite. Pictures and films are numbered in the order in which it joins them, and
 * speech is numbered apart.
 */
export function CompositeRefList({ nodeId, assets, skippedUrls }: CompositeRefListProps) {
	const { t } = useLocale()
	const ofRole = (wanted: Role) => assets.filter((asset) => roleOf(asset) === wanted)
	// Pictures stand before films, however they are wired in.
	const lists = {
		image: useOrder(nodeId, ofRole('image')),
		video: useOrder(nodeId, ofRole('video')),
		speech: useOrder(nodeId, ofRole('speech')),
		// Sounds can't be reordered, because all of them start with the film.
		audio: { items: ofRole('audio'), rowProps: undefined },
	}
	if (assets.length === 0) {
		return (
			<div className="rounded-md border border-dashed p-2 text-center text-muted-foreground text-xs">
				{t('composite.empty')}
			</div>
		)
	}
	return (
		<GridInSight
			label={t('composite.list')}
			items={Object.values(lists).flatMap(({ items }) => items)}
			keyOf={({ id }) => id}
			minColumnWidth={CHIP_SIZE_PX}
			rowHeight={() => CHIP_SIZE_PX}
			gap={GAP_PX}
			className="max-h-[74px] min-h-8 shrink-[9]"
		>
			{(asset, index) => {
				const { name, assetUrl } = asset
				const role = roleOf(asset)
				const place = role === 'speech' ? lists.speech.items.indexOf(asset) : index
				const look = cn(
					'relative grid size-8 place-items-center overflow-hidden rounded-md border bg-muted',
					skippedUrls.has(assetUrl) && 'border-2 border-destructive',
				)
				const face = (
					<>
						<Face {...asset} />
						{role !== 'audio' && (
							<span className="absolute top-0 left-0 rounded-br-sm bg-black/60 px-1 font-semibold text-white text-xs">
								{place + 1}
							</span>
						)}
					</>
				)
				const { rowProps } = lists[role]
				if (!rowProps)
					return (
						<div role="img" aria-label={name} data-tooltip={name} className={look}>
							{face}
						</div>
					)
				const { id, isDragged, onDragStart, onKeyDown } = rowProps(asset.id)
				return (
					// The dragged entry ignores the pointer, so that `useReorder` finds the entry below it.
					<KeepEvents data-entry-id={id} className={cn(isDragged && 'pointer-events-none opacity-50')}>
						<button
							type="button"
							aria-label={name}
							aria-keyshortcuts="Alt+ArrowLeft Alt+ArrowRight"
							data-tooltip={`${name} · ${t('layer.drag.tooltip')}`}
							data-tooltip-keys="Alt+←→"
							onPointerDown={onDragStart}
							onKeyDown={onKeyDown}
							className={cn(look, 'cursor-grab')}
						>
							{face}
						</button>
					</KeepEvents>
				)
			}}
		</GridInSight>
	)
}

function Face({ kind, assetUrl, isSpoken }: UpstreamAsset) {
	const { Icon, ink } = ASSET_KIND_LOOKS[kind]
	const fill = 'size-full object-cover'
	if (kind === 'image')
		return <img src={thumbnailUrl(assetUrl, CHIP_SIZE_PX)} alt="" draggable={false} className={fill} />
	// Shows the film's first frame.
	if (kind === 'video') return <video src={assetUrl} preload="metadata" muted className={fill} />
	// The margin keeps the icon clear of the entry's number in the corner.
	return isSpoken ? <Speech className={cn('mt-2.5 ml-2.5 size-4', ink)} /> : <Icon className={ink} />
}
