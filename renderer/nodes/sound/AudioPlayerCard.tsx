import { Download, Pause, Play, RotateCw } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { useLocale } from '../../app/locale'
import { Button, IconButton } from '../../ui'
import { KeepEvents } from '../bodies/KeepEvents'
import { saveSound } from './saveSound'
import { Waveform } from './Waveform'

const PLAYBACK_SPEEDS = [1, 1.5, 2]

interface AudioPlayerCardProps {
	url: string
	title: string
	subtitle?: string
	/** Makes it anew, where that is possible. */
	onRegenerate?(): void
}

export function AudioPlayerCard({ url, title, subtitle, onRegenerate }: AudioPlayerCardProps) {
	const { t } = useLocale()
	const audio = useRef<HTMLAudioElement>(null)
	const [isPlaying, setPlaying] = useState(false)
	const [positionSec, setPosition] = useState(0)
	const [durationSec, setDuration] = useState(0)
	const [speed, setSpeed] = useState(1)

	useLayoutEffect(() => {
		// The default one holds for the next sound too.
		if (audio.current) audio.current.defaultPlaybackRate = audio.current.playbackRate = speed
	}, [speed])

	const toggle = () => {
		if (audio.current?.paused) void audio.current.play().catch(() => {})
		else audio.current?.pause()
	}
	const seek = (toSec: number) => {
		if (!audio.current || durationSec === 0) return
		audio.current.currentTime = toSec
		setPosition(toSec)
	}
	return (
		<div className="flex h-full flex-col gap-1.5">
			{/* biome-ignore lint/a11y/useMediaCaption: generated sounds come without captions */}
			<audio
				ref={audio}
				src={url}
				preload="metadata"
				onPlay={() => setPlaying(true)}
				onPause={() => setPlaying(false)}
				onTimeUpdate={({ currentTarget }) => setPosition(currentTarget.currentTime)}
				onDurationChange={({ currentTarget: { duration } }) => setDuration(Number.isFinite(duration) ? duration : 0)}
				onEnded={() => seek(0)}
				// Another sound has taken its place.
				onEmptied={() => {
					setPlaying(false)
					setPosition(0)
					setDuration(0)
				}}
			/>
			<div className="flex items-baseline justify-between gap-2">
				<span className="truncate font-semibold">{title}</span>
				<span className="shrink-0 text-muted-foreground text-xs tabular-nums">
					{formatPlayTime(positionSec)} / {formatPlayTime(durationSec)}
				</span>
			</div>
			<KeepEvents className="min-h-0 flex-1">
				<Waveform url={url} positionSec={positionSec} durationSec={durationSec} onSeek={seek} />
			</KeepEvents>
			<KeepEvents className="flex items-center gap-0.5">
				<IconButton
					label={t(isPlaying ? 'audio.pause' : 'video.play')}
					onClick={toggle}
					className="rounded-full bg-secondary text-foreground [&>svg]:size-3.5 [&>svg]:fill-current"
				>
					{isPlaying ? <Pause /> : <Play />}
				</IconButton>
				<Button
					look="quiet"
					aria-label={t('audio.playbackSpeed', { speed })}
					data-tooltip={t('audio.playbackSpeed', { speed })}
					onClick={() => setSpeed(PLAYBACK_SPEEDS[(PLAYBACK_SPEEDS.indexOf(speed) + 1) % PLAYBACK_SPEEDS.length]!)}
					className="px-1.5 text-muted-foreground tabular-nums"
				>
					{speed}×
				</Button>
				<span className="min-w-0 flex-1 truncate text-muted-foreground text-xs">{subtitle}</span>
				{onRegenerate && (
					<IconButton label={t('canvas.regenerate')} onClick={onRegenerate}>
						<RotateCw />
					</IconButton>
				)}
				<IconButton label={t('canvas.download')} onClick={() => void saveSound(url, title)}>
					<Download />
				</IconButton>
			</KeepEvents>
		</div>
	)
}

/** "1:05" */
function formatPlayTime(seconds: number): string {
	const whole = Math.max(0, Math.floor(seconds))
	return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}
