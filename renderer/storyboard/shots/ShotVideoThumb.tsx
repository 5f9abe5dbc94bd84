/*
 * Draws a round play button over a tile and adds the video element only while the film plays.
 * Pausing removes that element, so the next play starts from the beginning.
 */
import { Pause } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'

/** The film of a shot, which loads when the user plays it. Clicks beside the play button go to the tile below. */
export function ShotVideoThumb({ url }: { url: string | undefined }) {
	const { t } = useLocale()
	// Holds the address of the playing film instead of a yes or no. When `url` changes, the two no
	// longer match, so the new film waits for a click.
	const [played, setPlayed] = useState<string>()
	if (!url) return null
	const isPlayed = played === url
	return (
		<>
			{isPlayed && (
				<video
					src={url}
					autoPlay
					loop
					muted
					playsInline
					className="pointer-events-none absolute inset-0 size-full object-cover"
				/>
			)}
			<button
				type="button"
				aria-label={t(isPlayed ? 'audio.pause' : 'storyboard.playVideo')}
				onClick={() => setPlayed(isPlayed ? undefined : url)}
				className={cn(
					'absolute inset-0 m-auto grid size-12 place-items-center rounded-full bg-black/55 text-white transition hover:bg-black/75',
					isPlayed && 'opacity-0 hover:opacity-100 focus-visible:opacity-100',
				)}
			>
				{isPlayed ? (
					<Pause className="size-4 fill-current" />
				) : (
					<span aria-hidden className="ml-0.5 h-4 w-3.5 bg-current [clip-path:polygon(0_0,100%_50%,0_100%)]" />
				)}
			</button>
		</>
	)
}
