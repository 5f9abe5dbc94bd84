/*
 * Shows one of three things in a black box: the film, the poster if there is no film, or an icon
 * if there is neither. The buttons to save and enlarge exist only with a film. The full view plays
 * the same address in a second video element, with its own playback and without the muting and
 * looping of the small one.
 */
import { Maximize2, Video } from 'lucide-react'
import { useState } from 'react'
import { useLocale } from '../../core/locale'
import { SaveIcon } from '../../nodes/assets/SaveButton'
import { FullView, IconButton } from '../../ui'
import { FrameImage } from '../FrameImage'

/** Plays a shot's film in a loop, or shows the first frame if there is no film yet. */
export function FilmPlayer({ url, posterUrl, name }: { url?: string; posterUrl?: string; name: string }) {
	const { t } = useLocale()
	// This alone doesn't open the full view: a film is needed too, so nothing is shown full size
	// without a `url`.
	const [isFull, setFull] = useState(false)
	return (
		<div className="relative grid aspect-video max-h-50 w-full place-items-center overflow-hidden rounded-md bg-black text-white/70">
			{url ? (
				<video
					key={url}
					src={url}
					controls
					controlsList="nodownload"
					autoPlay
					muted
					loop
					playsInline
					className="absolute inset-0 size-full"
				/>
			) : posterUrl ? (
				<FrameImage key={posterUrl} url={posterUrl} width={360} alt={t('storyboard.firstFrame')} />
			) : (
				<Video aria-hidden />
			)}
			{url && (
				<div className="absolute top-1.5 right-1.5 flex gap-1">
					<SaveIcon url={url} name={name} size="sm" className={onFilm} />
					<IconButton size="sm" label={t('storyboard.playFullscreen')} onClick={() => setFull(true)} className={onFilm}>
						<Maximize2 />
					</IconButton>
				</div>
			)}
			{url && isFull && (
				<FullView
					label={t('storyboard.playFullscreen')}
					onClose={() => setFull(false)}
					tools={<SaveIcon url={url} name={name} />}
				>
					{/* biome-ignore lint/a11y/useMediaCaption: generated clips come without captions */}
					<video src={url} controls controlsList="nodownload" autoPlay playsInline />
				</FullView>
			)}
		</div>
	)
}

/**
 * Shared by both buttons on the film. It is declared below the component, which is fine because it
 * is read only when the component renders, after the module has loaded.
 */
const onFilm = 'bg-black/55 text-white not-disabled:hover:bg-black/75 not-disabled:hover:text-white'
