import { Play } from 'lucide-react'
import { useState } from 'react'
import { useLocale } from '../../app/locale'

/** The film of a shot, which loads when somebody plays it. */
export function ShotVideoThumb({ url }: { url: string | undefined }) {
	const { t } = useLocale()
	const [played, setPlayed] = useState<string>()
	if (!url) return null
	if (played === url)
		return (
			<video src={url} autoPlay controls loop muted playsInline className="absolute inset-0 size-full object-cover" />
		)
	return (
		<button
			type="button"
			aria-label={t('storyboard.playVideo')}
			onClick={() => setPlayed(url)}
			className="absolute inset-0 m-auto grid size-12 place-items-center rounded-full bg-black/55 text-white transition hover:bg-black/75"
		>
			<Play aria-hidden className="size-5! fill-current" />
		</button>
	)
}
