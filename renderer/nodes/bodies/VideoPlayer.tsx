/*
 * Puts a still and a play button in place of a film, and lays the playing film over the still once
 * the button is pressed. The still is the poster or, without one, the film itself with only its
 * metadata preloaded. Both `<video>` elements report to the same check, so a failure in either
 * replaces the whole player with the reason.
 */
import { Play, VideoOff } from 'lucide-react'
import { useState } from 'react'
import { useLocale } from '../../core/locale'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import { KeepEvents } from './KeepEvents'
import { MissingFile } from './MissingFile'
import { PlayedFilm } from './PlayedFilm'
import { useMissingFilm } from './StoredFilm'

interface VideoPlayerProps {
	url: string
	posterUrl?: string
	width: number
	label: string
}

/** Shows a still, except while the film plays. The still stays behind the film, which takes a moment to load. */
export function VideoPlayer({ url, posterUrl, width, label }: VideoPlayerProps) {
	// Holds the URL instead of a flag, so that a player that is given another film falls back to
	// its still and doesn't start the new one unasked.
	const [playedUrl, setPlayedUrl] = useState<string>()
	// With a poster, no `<video>` exists before the first press on Play, so only then can it turn
	// out that the film is missing.
	const { why, unlessSeen } = useMissingFilm(url)
	if (why) return <MissingFile icon={<VideoOff />} label={label} why={why} />
	return (
		<div className="relative size-full bg-black">
			{posterUrl ? (
				<img src={thumbnailUrl(posterUrl, width)} alt={label} draggable={false} className="size-full object-contain" />
			) : (
				// Without a poster, the first frame of the film is the still.
				<video
					src={url}
					preload="metadata"
					muted
					aria-label={label}
					{...unlessSeen}
					className="size-full object-contain"
				/>
			)}
			{playedUrl === url ? (
				<PlayedFilm url={url} onEnded={() => setPlayedUrl(undefined)} {...unlessSeen} />
			) : (
				<PlayButton onPlay={() => setPlayedUrl(url)} />
			)}
		</div>
	)
}

/**
 * Keeps its events from the canvas, so a press starts the film without also acting on the node
 * below.
 */
function PlayButton({ onPlay }: { onPlay(): void }) {
	const { t } = useLocale()
	return (
		<KeepEvents className="absolute top-1/2 left-1/2 -translate-1/2">
			<button
				type="button"
				aria-label={t('video.play')}
				data-tooltip={t('video.play')}
				onClick={onPlay}
				className="grid size-12 cursor-pointer place-items-center rounded-full bg-black/55 text-white transition hover:scale-105 hover:bg-black/70 [&>svg]:size-5 [&>svg]:fill-current"
			>
				<Play />
			</button>
		</KeepEvents>
	)
}
