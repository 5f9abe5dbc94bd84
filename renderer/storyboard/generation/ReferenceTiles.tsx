import type { ReactNode } from 'react'
import { cn } from '#shared'
import { FrameImage } from '../FrameImage'
import type { ExtractedImage } from '../references'

interface ReferenceTilesProps {
	heading: string
	pictures: readonly ExtractedImage[]
	/** The pictures that the model is given. */
	sent: readonly string[]
	/** The tooltip of a picture's button, whether the button is pressed, and what lies on the picture. */
	lookOf(url: string, isSent: boolean): { title: string; isPressed: boolean; mark?: ReactNode }
	onPress(url: string): void
}

/** Pictures with their names, each as a button. They can be references for the shot. */
export function ReferenceTiles({ heading, pictures, sent, lookOf, onPress }: ReferenceTilesProps) {
	if (pictures.length === 0) return null
	return (
		<section className="space-y-1.5">
			<h4 className="text-muted-foreground text-xs">{heading}</h4>
			<div className="flex flex-wrap gap-1.5">
				{pictures.map(({ assetUrl, name }) => {
					const isSent = sent.includes(assetUrl)
					const { title, isPressed, mark } = lookOf(assetUrl, isSent)
					return (
						<button
							key={assetUrl}
							type="button"
							aria-label={`${name} · ${title}`}
							aria-pressed={isPressed}
							data-tooltip={title}
							onClick={() => onPress(assetUrl)}
							className="w-14 text-center text-xs"
						>
							<span
								className={cn(
									'relative block aspect-square overflow-hidden rounded-sm bg-muted',
									isSent ? 'ring-2 ring-primary' : 'opacity-40',
								)}
							>
								<FrameImage key={assetUrl} url={assetUrl} width={56} alt="" />
								{mark}
							</span>
							<span className="mt-1 block truncate">{name}</span>
						</button>
					)
				})}
			</div>
		</section>
	)
}
