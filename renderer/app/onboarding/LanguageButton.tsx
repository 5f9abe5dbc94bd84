import { Languages } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { Button } from '../../ui'

/** Switches to the other language. The label is in that language, for users who can't read the current one. */
export function LanguageButton() {
	const { t, locale, setLocale } = useLocale()
	const isEnglish = locale === 'en-US'
	return (
		<Button
			look="quiet"
			lang={isEnglish ? 'zh-CN' : 'en'}
			className="surface-floating absolute top-edge right-edge"
			onClick={() => setLocale(isEnglish ? 'zh-CN' : 'en-US')}
		>
			<Languages />
			{t(`settings.about.language.${isEnglish ? 'zhCN' : 'enUS'}`)}
		</Button>
	)
}
