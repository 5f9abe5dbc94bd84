import { ImageOff } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import { fillsBox, heightRatioOf } from '../generation/takeResultShape'
import { MissingFile, useMissingFile } from './MissingFile'

interface StoredPictureProps {
	url: string
	/** The picture's size on the canvas at 100 %, whatever the zoom is. */
	width: number
	height: number
	alt: string
}

export function StoredPicture({ url, width, height, alt }: StoredPictureProps) {
	const { why, setMissing } = useMissingFile(url, () => heightRatioOf({ url, isFilm: false }))
	const [ownRatio, setOwnRatio] = useState<number>()
	if (why) return <MissingFile icon={<ImageOff />} label={alt} why={why} />
	// The picture fills the box if hardly anything is cut off. Otherwise it is shown whole.
	const fills = fillsBox(ownRatio ?? 1, { width, height })
	return (
		<img
			src={thumbnailUrl(url, width)}
			alt={alt}
			draggable={false}
			decoding="async"
			onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => setOwnRatio(naturalHeight / naturalWidth)}
			onError={setMissing}
			className={cn(
				'size-full',
				ownRatio === undefined && 'animate-pulse bg-muted',
				fills ? 'object-cover' : 'bg-muted object-contain',
			)}
		/>
	)
}
