import { useLocale } from '../../core/locale'
import type { ExtractedImage } from '../references'
import { ReferenceTiles } from './ReferenceTiles'

interface WiredPicturesProps {
	pictures: readonly ExtractedImage[]
	/** The pictures that the model is given. */
	sent: readonly string[]
	adopted: string | undefined
	onAdopt(url: string): void
}

/** The pictures wired into the storyboard. They can be references for the shot, and a click puts one into the slot. */
export function WiredPictures({ adopted, onAdopt, ...rest }: WiredPicturesProps) {
	const { t } = useLocale()
	const lookOf = (url: string, isSent: boolean) => {
		const isPressed = url === adopted
		if (!isPressed) return { isPressed, title: t(isSent ? 'storyboard.wiredReference' : 'storyboard.wiredPicture') }
		const title = t('storyboard.selectedBadge')
		const mark = (
			<span className="absolute inset-x-0 bottom-0 bg-primary text-[11px] text-primary-foreground">{title}</span>
		)
		return { isPressed, title, mark }
	}
	return <ReferenceTiles heading={t('storyboard.wiredPictures')} lookOf={lookOf} onPress={onAdopt} {...rest} />
}
