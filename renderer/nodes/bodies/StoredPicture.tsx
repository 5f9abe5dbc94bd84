import { ImageOff } from 'lucide-react'
import { useState } from 'react'
import { thumbnailUrl } from '../../app/thumbnailUrl'
import { EmptyBody } from './RunStates'

interface StoredPictureProps {
	url: string
	/** The width it is shown in at the canvas's own size: the same copy serves every zoom. */
	width: number
	alt: string
}

export function StoredPicture({ url, width, alt }: StoredPictureProps) {
	const [brokenUrl, setBrokenUrl] = useState<string>()
	if (brokenUrl === url) {
		return (
			<EmptyBody>
				<ImageOff aria-label={alt} />
			</EmptyBody>
		)
	}
	return (
		<img
			src={thumbnailUrl(url, width)}
			alt={alt}
			draggable={false}
			decoding="async"
			onError={() => setBrokenUrl(url)}
			className="size-full object-cover"
		/>
	)
}
