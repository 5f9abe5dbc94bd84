import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { toggleCast, useCastLeftOut } from '../castReferences'
import { FrameImage } from '../FrameImage'
import type { ExtractedImage } from '../references'

interface CastPickerProps {
	shotId: string
	cast: readonly ExtractedImage[]
	/** The pictures that the model is given. */
	sent: readonly string[]
}

/** The pictures of who is in the shot, which go along unless somebody takes them out. */
export function CastPicker({ shotId, cast, sent }: CastPickerProps) {
	const { t } = useLocale()
	const leftOut = useCastLeftOut(shotId)
	if (cast.length === 0) return null
	return (
		<section className="space-y-1.5">
			<h4 className="text-muted-foreground text-xs">{t('storyboard.castReferences')}</h4>
			<div className="flex flex-wrap gap-1.5">
				{cast.map(({ assetUrl, name }) => {
					const isIn = !leftOut.includes(assetUrl)
					const isSent = sent.includes(assetUrl)
					const title = t(
						!isIn ? 'storyboard.castAdd' : isSent ? 'storyboard.castLeaveOut' : 'storyboard.referenceLimitReached',
					)
					return (
						<button
							key={assetUrl}
							type="button"
							aria-label={`${name} · ${title}`}
							aria-pressed={isIn}
							data-tooltip={title}
							onClick={() => toggleCast(shotId, assetUrl)}
							className="w-14 text-center text-xs"
						>
							<span
								className={cn(
									'relative block aspect-square overflow-hidden rounded-sm bg-muted',
									isSent ? 'ring-2 ring-primary' : 'opacity-40',
								)}
							>
								<FrameImage key={assetUrl} url={assetUrl} width={56} alt="" />
							</span>
							<span className="mt-1 block truncate">{name}</span>
						</button>
					)
				})}
			</div>
		</section>
	)
}
