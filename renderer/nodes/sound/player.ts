import { create } from 'zustand'
import { useCanvas } from '../../canvas/store'
import { showToast } from '../../canvas/workspace/feedback'
import { translateStored } from '../../core/locale'

interface Player {
	url?: string
	isPlaying: boolean
	positionSec: number
	/** The playback speed of this sound and of those that are played next. */
	speed: number
}

/**
 * The sound that plays in a sound node. Only one plays at a time. It goes on while its node is off screen, and stops
 * once no node on the canvas has it.
 */
export const usePlayer = create<Player>()(() => ({ isPlaying: false, positionSec: 0, speed: 1 }))

let audio: HTMLAudioElement | undefined

function load(url: string): HTMLAudioElement {
	if (audio && usePlayer.getState().url === url) return audio
	audio?.pause()
	const loaded = new Audio(url)
	loaded.defaultPlaybackRate = usePlayer.getState().speed
	const update = () => {
		if (loaded.ended) loaded.currentTime = 0
		if (audio === loaded) usePlayer.setState({ isPlaying: !loaded.paused, positionSec: loaded.currentTime })
	}
	loaded.onplay = loaded.onpause = loaded.ontimeupdate = update
	audio = loaded
	usePlayer.setState({ url, isPlaying: false, positionSec: 0 })
	return loaded
}

export function togglePlaying(url: string): void {
	const sound = load(url)
	if (sound.paused) void sound.play().catch(() => sound.error && giveUp(sound))
	else sound.pause()
}

/** Called if the file can't be loaded or played. The next press loads it anew. */
function giveUp(sound: HTMLAudioElement): void {
	if (audio === sound) {
		audio = undefined
		usePlayer.setState({ isPlaying: false })
	}
	showToast(translateStored('audio.unplayable'), 'error')
}

export function seek(url: string, positionSec: number): void {
	load(url).currentTime = positionSec
	usePlayer.setState({ positionSec })
}

export function setSpeed(speed: number): void {
	usePlayer.setState({ speed })
	if (audio) audio.defaultPlaybackRate = audio.playbackRate = speed
}

useCanvas.subscribe(({ nodes }, before) => {
	const { url, isPlaying } = usePlayer.getState()
	if (isPlaying && nodes !== before.nodes && !nodes.some(({ data }) => data?.audioUrl === url)) audio?.pause()
})
