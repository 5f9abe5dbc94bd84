import { useState } from 'react'
import { useLocale } from '../../core/locale'

/** The film of a shot, which loads when somebody plays it. */
export function ShotVideoThumb({ url }: { url: string | undefined }) {
	const { t } = useLocale()
	const [played, setPlayed] = useState<string>()
	if (!url) return null
	if (played === url)
		return (
			<video
				src={url}
				autoPlay
				controls
				controlsList="nodownload"
				loop
				muted
				playsInline
				className="absolute inset-0 size-full object-cover"
			/>
		)
	return (
		<button
			type="button"
			aria-label={t('storyboard.playVideo')}
			onClick={() => setPlayed(url)}
			className="absolute inset-0 m-auto grid size-12 place-items-center rounded-full bg-black/55 text-white transition hover:bg-black/75"
		>
			<span aria-hidden className="ml-0.5 h-4 w-3.5 bg-current [clip-path:polygon(0_0,100%_50%,0_100%)]" />
		</button>
	)
}
