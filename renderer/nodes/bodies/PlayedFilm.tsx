/*
 * Plays a film with its own control bar instead of the browser's. The video element owns the
 * truth: the controls change the element, its events call `read`, and `read` copies the element's
 * state into React for display. The parent's handlers for the end, errors and metadata go straight
 * to the element.
 */
import { Maximize2, Pause, Play, Volume2, VolumeX } from 'lucide-react'
import { type SyntheticEvent, useRef, useState } from 'react'
import { useLocale } from '../../core/locale'
import { IconButton, type IconButtonProps, Slider } from '../../ui'
import { formatPlayTime } from '../sound/playTime'
import { KeepEvents } from './KeepEvents'

interface PlayedFilmProps {
	url: string
	onEnded(): void
	onError(): void
	onLoadedMetadata(event: SyntheticEvent<HTMLVideoElement>): void
}

/** A film that starts to play at once. Its controls are visible while it is hovered, focused or paused. */
export function PlayedFilm({ url, ...heard }: PlayedFilmProps) {
	const { t } = useLocale()
	const frame = useRef<HTMLDivElement>(null)
	const film = useRef<HTMLVideoElement>(null)
	// Starts as not paused, because the film has `autoPlay`.
	const [{ isPaused, positionSec, durationSec, volume }, setState] = useState({
		isPaused: false,
		positionSec: 0,
		durationSec: 0,
		volume: 1,
	})
	// Replaces the whole state from the element, whichever event came. The duration is NaN before
	// the metadata has loaded and infinite for a live stream; both become 0, and the slider then
	// uses 1 as its maximum. A muted film reads as volume 0 although the element keeps its own:
	// one at 0.6 shows 0 while muted and 0.6 again after.
	const read = ({
		currentTarget: { paused, currentTime, duration, muted, volume },
	}: SyntheticEvent<HTMLVideoElement>) =>
		setState({
			isPaused: paused,
			positionSec: currentTime,
			durationSec: Number.isFinite(duration) ? duration : 0,
			volume: muted ? 0 : volume,
		})
	// Assigns to the element's properties, not to the state. Setting `currentTime`, `volume` or
	// `muted` makes the element fire events, and through these the sliders move.
	const change = (values: Partial<HTMLVideoElement>) => void (film.current && Object.assign(film.current, values))
	const togglePlaying = () => void (isPaused ? film.current?.play() : film.current?.pause())
	// Asks for full screen on the frame around the film, not on the video, so that the control bar
	// stays visible there.
	const toggleFull = () =>
		void (document.fullscreenElement ? document.exitFullscreen() : frame.current?.requestFullscreen())
	return (
		<KeepEvents ref={frame} className="group/film @container absolute inset-0 fullscreen:bg-black">
			<video
				ref={film}
				src={url}
				autoPlay
				playsInline
				onClick={togglePlaying}
				onPlay={read}
				onPause={read}
				onTimeUpdate={read}
				onDurationChange={read}
				onVolumeChange={read}
				{...heard}
				className="size-full object-contain"
			/>
			<div
				data-shown={isPaused || undefined}
				className="absolute inset-x-0 bottom-0 flex items-center gap-1 bg-linear-to-t from-black/75 px-1.5 [--foreground:white] pt-5 pb-1 text-white opacity-0 transition-opacity focus-within:opacity-100 data-shown:opacity-100 group-hover/film:opacity-100"
			>
				<FilmButton label={t(isPaused ? 'video.play' : 'audio.pause')} onClick={togglePlaying}>
					{isPaused ? <Play className="fill-current" /> : <Pause className="fill-current" />}
				</FilmButton>
				<Slider
					label={t('audio.progress')}
					value={positionSec}
					max={durationSec || 1}
					step={0.1}
					onChange={(currentTime) => change({ currentTime })}
					className="min-w-0 flex-1"
				/>
				<span className="@max-3xs:hidden px-1 text-xs tabular-nums">
					{formatPlayTime(positionSec)} / {formatPlayTime(durationSec)}
				</span>
				<FilmButton label={t(volume > 0 ? 'video.mute' : 'video.unmute')} onClick={() => change({ muted: volume > 0 })}>
					{volume > 0 ? <Volume2 /> : <VolumeX />}
				</FilmButton>
				<Slider
					label={t('video.volume')}
					value={volume}
					max={1}
					step={0.05}
					onChange={(volume) => change({ volume, muted: false })}
					className="@max-xs:hidden w-14"
				/>
				<FilmButton label={t('storyboard.playFullscreen')} onClick={toggleFull}>
					<Maximize2 />
				</FilmButton>
			</div>
		</KeepEvents>
	)
}

/**
 * `className` comes after the spread props, so a caller can replace `size` but not the colours.
 */
const FilmButton = (props: IconButtonProps) => (
	<IconButton
		size="sm"
		{...props}
		className="text-white not-disabled:hover:bg-white/20 not-disabled:hover:text-white [&>svg]:size-3.5"
	/>
)
