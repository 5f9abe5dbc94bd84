import { ImageOff } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { thumbnailUrl } from '../../app/thumbnailUrl'
import { EmptyBody } from './RunStates'

interface StoredPictureProps {
	url: string
	/** The size it is shown in at the canvas's own size: the same copy serves every zoom. */
	width: number
	height: number
	alt: string
}

/** What has nearly the shape of its place fills it; everything else shows whole. */
const FILLING_TOLERANCE = 1.05

export function StoredPicture({ url, width, height, alt }: StoredPictureProps) {
	const [brokenUrl, setBrokenUrl] = useState<string>()
	const [ownRatio, setOwnRatio] = useState<number>()
	if (brokenUrl === url) {
		return (
			<EmptyBody>
				<ImageOff aria-label={alt} />
			</EmptyBody>
		)
	}
	const stretch = ((ownRatio ?? 1) * width) / height
	const fills = Math.max(stretch, 1 / stretch) < FILLING_TOLERANCE
	return (
		<img
			src={thumbnailUrl(url, width)}
			alt={alt}
			draggable={false}
			decoding="async"
			onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => setOwnRatio(naturalHeight / naturalWidth)}
			onError={() => setBrokenUrl(url)}
			className={cn('size-full', fills ? 'object-cover' : 'bg-muted object-contain')}
		/>
	)
}
