import { VideoOff } from 'lucide-react'
import type { ComponentProps } from 'react'
import { heightRatioOf } from '../generation/takeResultShape'
import { MissingFile, useMissingFile } from './MissingFile'

interface StoredFilmProps extends ComponentProps<'video'> {
	src: string
	label: string
}

/** A film without controls; its first frame stands for a poster. */
export function StoredFilm({ src, label, ...rest }: StoredFilmProps) {
	const { why, setMissing } = useMissingFilm(src)
	if (why) return <MissingFile icon={<VideoOff />} label={label} why={why} />
	return <video src={src} muted playsInline preload="metadata" aria-label={label} onError={setMissing} {...rest} />
}

export const useMissingFilm = (url: string) => useMissingFile(url, () => heightRatioOf({ url, isFilm: true }))
