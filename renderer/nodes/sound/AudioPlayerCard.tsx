/*
 * Draws the card of one sound: title and time, waveform, and a row of controls. The playback state
 * is in a store that the cards share, so a card compares the store's address with its own before
 * it takes the position or the playing state. Clicks go to the player's functions, which change
 * the store or the audio element, and the card follows from the store.
 */
import { Pause, Play, RotateCw } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { Button, ErrorLine, IconButton, keepFocus } from '../../ui'
import { SaveIcon } from '../assets/SaveButton'
import { KeepEvents } from '../bodies/KeepEvents'
import { seek, setSpeed, togglePlaying, usePlayer } from './player'
import { formatPlayTime } from './playTime'
import { useSoundFacts } from './useSoundFacts'
import { Waveform } from './Waveform'

/**
 * The speed button goes round this list: 1, 1.5, 2, then 1 again. A speed that isn't in it has
 * index -1, so the next press gives the first entry.
 */
const PLAYBACK_SPEEDS = [1, 1.5, 2]

interface AudioPlayerCardProps {
	url: string
	title: string
	subtitle?: string
	/** The node is making another sound. The progress of that is shown in place of the time. */
	isBusy: boolean
	/** Generates the sound again. `undefined` if that isn't possible. */
	onRegenerate?(): void
}

export function AudioPlayerCard({ url, title, subtitle, isBusy, onRegenerate }: AudioPlayerCardProps) {
	const { t } = useLocale()
	const { durationSec, bars, missing } = useSoundFacts(url)
	// Matched by address and not by node, so two cards with the same sound both show it as
	// playing.
	const isPlaying = usePlayer((player) => player.url === url && player.isPlaying)
	// Stays 0 while another sound is loaded, so the time updates of that sound don't render this
	// card again.
	const positionSec = usePlayer((player) => (player.url === url ? player.positionSec : 0))
	// Taken without comparing addresses, because the speed also holds for the sounds played next.
	// A press on one card changes the label on the others.
	const speed = usePlayer((player) => player.speed)
	return (
		<div className="flex h-full flex-col gap-1.5">
			<div className="flex items-baseline justify-between gap-2">
				<span className="truncate font-semibold">{title}</span>
				{!isBusy && (
					<span className="shrink-0 text-muted-foreground text-xs tabular-nums">
						{formatPlayTime(positionSec)} / {formatPlayTime(durationSec)}
					</span>
				)}
			</div>
			<KeepEvents className="min-h-0 flex-1">
				{missing ? (
					<ErrorLine>{missing}</ErrorLine>
				) : (
					<Waveform
						bars={bars}
						positionSec={positionSec}
						durationSec={durationSec}
						onSeek={(toSec) => seek(url, toSec)}
					/>
				)}
			</KeepEvents>
			<div className="flex items-center gap-0.5">
				<KeepEvents className="contents">
					<IconButton
						label={t(isPlaying ? 'audio.pause' : 'video.play')}
						onClick={() => togglePlaying(url)}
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
				</KeepEvents>
				<span className="min-w-0 flex-1 truncate text-muted-foreground text-xs">{subtitle}</span>
				<KeepEvents className="contents">
					{onRegenerate && !isBusy && (
						<IconButton label={t('canvas.regenerate')} onMouseDown={keepFocus} onClick={onRegenerate}>
							<RotateCw />
						</IconButton>
					)}
					<SaveIcon url={url} name={title} />
				</KeepEvents>
			</div>
		</div>
	)
}
