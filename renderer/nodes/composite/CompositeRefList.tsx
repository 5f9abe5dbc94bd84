import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import { GridInSight } from '../../ui'
import { ASSET_KIND_LOOKS } from '../prompt/assetKindLooks'
import type { UpstreamAsset } from '../references/upstreamAssets'

const CHIP_SIZE_PX = 32
const GAP_PX = 6

interface CompositeRefListProps {
	assets: readonly UpstreamAsset[]
	/** Those that the last result lacks. */
	skippedUrls: ReadonlySet<string>
}

/** What is wired into a composite, numbered in the order in which it is put together; sounds play under all. */
export function CompositeRefList({ assets, skippedUrls }: CompositeRefListProps) {
	const { t } = useLocale()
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
			items={assets}
			keyOf={({ id }) => id}
			minColumnWidth={CHIP_SIZE_PX}
			rowHeight={() => CHIP_SIZE_PX}
			gap={GAP_PX}
			className="max-h-[74px] min-h-8 shrink-[9]"
		>
			{(asset, index) => (
				<div
					role="img"
					aria-label={asset.name}
					data-tooltip={asset.name}
					className={cn(
						'relative grid size-8 place-items-center overflow-hidden rounded-md border bg-muted',
						skippedUrls.has(asset.assetUrl) && 'border-2 border-destructive',
					)}
				>
					<Face {...asset} />
					{asset.kind !== 'audio' && (
						<span className="absolute top-0 left-0 rounded-br-sm bg-black/60 px-1 font-semibold text-white text-xs">
							{index + 1}
						</span>
					)}
				</div>
			)}
		</GridInSight>
	)
}

function Face({ kind, assetUrl }: UpstreamAsset) {
	const { Icon, ink } = ASSET_KIND_LOOKS[kind]
	const fill = 'size-full object-cover'
	if (kind === 'image')
		return <img src={thumbnailUrl(assetUrl, CHIP_SIZE_PX)} alt="" draggable={false} className={fill} />
	// Its first frame.
	if (kind === 'video') return <video src={assetUrl} preload="metadata" muted className={fill} />
	return <Icon className={ink} />
}
