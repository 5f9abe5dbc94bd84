import { Maximize2, Video } from 'lucide-react'
import { useState } from 'react'
import { useLocale } from '../../core/locale'
import { FullView, IconButton } from '../../ui'
import { FrameImage } from '../FrameImage'

/** A shot's film, played again and again. Until there is one, its first frame. */
export function FilmPlayer({ url, posterUrl }: { url?: string; posterUrl?: string }) {
	const { t } = useLocale()
	const [isFull, setFull] = useState(false)
	return (
		<div className="relative grid aspect-video max-h-50 w-full place-items-center overflow-hidden rounded-md bg-black text-white/70">
			{url ? (
				<video key={url} src={url} controls autoPlay muted loop playsInline className="absolute inset-0 size-full" />
			) : posterUrl ? (
				<FrameImage key={posterUrl} url={posterUrl} width={360} alt={t('storyboard.firstFrame')} />
			) : (
				<Video aria-hidden />
			)}
			{url && (
				<IconButton
					size="sm"
					label={t('storyboard.playFullscreen')}
					onClick={() => setFull(true)}
					className="absolute top-1.5 right-1.5 bg-black/55 text-white not-disabled:hover:bg-black/75 not-disabled:hover:text-white"
				>
					<Maximize2 />
				</IconButton>
			)}
			{url && isFull && (
				<FullView label={t('storyboard.playFullscreen')} onClose={() => setFull(false)}>
					{/* biome-ignore lint/a11y/useMediaCaption: generated clips come without captions */}
					<video src={url} controls autoPlay playsInline />
				</FullView>
			)}
		</div>
	)
}
