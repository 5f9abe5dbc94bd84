import { useLocale } from '../../core/locale'
import { toggleCast, useCastLeftOut } from '../castReferences'
import type { ExtractedImage } from '../references'
import { ReferenceTiles } from './ReferenceTiles'

interface CastPickerProps {
	shotId: string
	pictures: readonly ExtractedImage[]
	/** The pictures that the model is given. */
	sent: readonly string[]
}

/** The pictures of the shot's characters and place, which can be references. A click leaves one out or adds it. */
export function CastPicker({ shotId, pictures, sent }: CastPickerProps) {
	const { t } = useLocale()
	const leftOut = useCastLeftOut(shotId)
	const lookOf = (url: string, isSent: boolean) => {
		if (leftOut.includes(url)) return { isPressed: false, title: t('storyboard.castAdd') }
		return { isPressed: true, title: t(isSent ? 'storyboard.castLeaveOut' : 'storyboard.referenceLimitReached') }
	}
	return (
		<ReferenceTiles
			heading={t('storyboard.castReferences')}
			pictures={pictures}
			sent={sent}
			lookOf={lookOf}
			onPress={(url) => toggleCast(shotId, url)}
		/>
	)
}
