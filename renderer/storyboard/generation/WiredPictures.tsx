import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { FrameImage } from '../FrameImage'
import type { ExtractedImage } from '../references'

interface WiredPicturesProps {
	pictures: readonly ExtractedImage[]
	/** The pictures that the model is given. */
	sent: readonly string[]
	adopted: string | undefined
	onAdopt(url: string): void
}

/** What is wired into the storyboard: it goes along as a reference, and a click puts it in the slot. */
export function WiredPictures({ pictures, sent, adopted, onAdopt }: WiredPicturesProps) {
	const { t } = useLocale()
	if (pictures.length === 0) return null
	return (
		<section className="space-y-1.5">
			<h4 className="text-muted-foreground text-xs">{t('storyboard.wiredPictures')}</h4>
			<div className="flex flex-wrap gap-1.5">
				{pictures.map(({ assetUrl, name }) => {
					const isAdopted = assetUrl === adopted
					const isSent = sent.includes(assetUrl)
					const title = t(
						isAdopted ? 'storyboard.selectedBadge' : isSent ? 'storyboard.wiredReference' : 'storyboard.wiredPicture',
					)
					return (
						<button
							key={assetUrl}
							type="button"
							aria-label={`${name} · ${title}`}
							aria-pressed={isAdopted}
							data-tooltip={title}
							onClick={() => onAdopt(assetUrl)}
							className="w-14 text-center text-xs"
						>
							<span
								className={cn(
									'relative block aspect-square overflow-hidden rounded-sm bg-muted',
									isSent ? 'ring-2 ring-primary' : 'opacity-40',
								)}
							>
								<FrameImage key={assetUrl} url={assetUrl} width={56} alt="" />
								{isAdopted && (
									<span className="absolute inset-x-0 bottom-0 bg-primary text-[11px] text-primary-foreground">
										{title}
									</span>
								)}
							</span>
							<span className="mt-1 block truncate">{name}</span>
						</button>
					)
				})}
			</div>
		</section>
	)
}
