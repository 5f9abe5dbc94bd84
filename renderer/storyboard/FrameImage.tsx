import { useLocale } from '../core/locale'
import { thumbnailUrl } from '../core/thumbnailUrl'

interface FrameImageProps {
	url: string
	/** About how wide it is shown, in pixels. */
	width: number
	alt?: string
}

/** A small copy of a picture that fills the box around it. */
export function FrameImage({ url, width, alt }: FrameImageProps) {
	const { t } = useLocale()
	return (
		<img
			src={thumbnailUrl(url, width)}
			alt={alt ?? t('storyboard.generateFrame')}
			draggable={false}
			loading="lazy"
			decoding="async"
			className="absolute inset-0 size-full object-cover"
		/>
	)
}
