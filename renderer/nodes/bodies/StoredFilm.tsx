import { VideoOff } from 'lucide-react'
import type { ComponentProps, SyntheticEvent } from 'react'
import { heightRatioOf } from '../generation/takeResultShape'
import { MissingFile, useMissingFile } from './MissingFile'

interface StoredFilmProps extends ComponentProps<'video'> {
	src: string
	label: string
}

/** A film without controls. Until it plays, its first frame is shown. */
export function StoredFilm({ src, label, ...rest }: StoredFilmProps) {
	const { why, unlessSeen } = useMissingFilm(src)
	if (why) return <MissingFile icon={<VideoOff />} label={label} why={why} />
	return <video src={src} muted playsInline preload="metadata" aria-label={label} {...unlessSeen} {...rest} />
}

export function useMissingFilm(url: string) {
	const { why, setMissing } = useMissingFile(url, () => heightRatioOf({ url, isFilm: true }))
	// Many computers play only the sound of an HEVC film, and report no error.
	const onLoadedMetadata = ({ currentTarget }: SyntheticEvent<HTMLVideoElement>) => {
		if (currentTarget.videoWidth === 0) setMissing()
	}
	/** `unlessSeen` holds the event handlers for the `<video>` that shows the film. */
	return { why, unlessSeen: { onError: setMissing, onLoadedMetadata } }
}
