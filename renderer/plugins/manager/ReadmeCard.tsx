import { lazy, Suspense } from 'react'
import { ipcClient } from '../../app/ipcClient'
import { useLocale } from '../../app/locale'
import { useAnswer } from '../../app/useAnswer'
import { Card } from '../../ui'
import { PluginErrorBoundary } from '../PluginErrorBoundary'

const Readme = lazy(() => import('./Readme'))

/** Nobody reads more, and longer ones would hold the window: a list takes the square of its lines. */
const MAX_CHARACTERS = 50_000
const MAX_LINES = 2000
const beginningOf = (text: string): string => text.slice(0, MAX_CHARACTERS).split('\n', MAX_LINES).join('\n')

/** The README of a repository; as plain text where its marks can't be read. */
export function ReadmeCard({ repo }: { repo: string }) {
	const { t } = useLocale()
	const readme = useAnswer(ipcClient.marketplace.readme.invoke, repo)
	const text = readme?.value && beginningOf(readme.value)
	return (
		<Card className="grid grid-cols-1 gap-3 p-4">
			<h3 className="font-medium text-muted-foreground text-xs">README</h3>
			{text ? (
				<PluginErrorBoundary
					key={repo}
					fallback={<p className="select-text whitespace-pre-wrap wrap-anywhere">{text}</p>}
				>
					<Suspense fallback={<p className="text-muted-foreground">{t('pluginDetail.rendering')}</p>}>
						<Readme repo={repo} text={text} />
					</Suspense>
				</PluginErrorBoundary>
			) : (
				<p className="text-muted-foreground">{t(readme ? 'pluginDetail.noReadme' : 'pluginDetail.readmeLoading')}</p>
			)}
		</Card>
	)
}
