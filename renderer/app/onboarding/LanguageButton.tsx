import { Languages } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { Button } from '../../ui'

/** Names the other language in its own words: whoever can't read these screens gets on all the same. */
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
