import { lazy, Suspense } from 'react'
import { PluginErrorBoundary } from '../../contributions/PluginErrorBoundary'
import { queryEntry, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { Card } from '../../ui'
import { isReadInTime } from './isReadInTime'

const Readme = lazy(() => import('./Readme'))

/** Nobody reads more, and longer ones would hold the window: a list takes the square of its lines. */
const MAX_CHARACTERS = 50_000
const MAX_LINES = 2000
const beginningOf = (text: string): string => text.slice(0, MAX_CHARACTERS).split('\n', MAX_LINES).join('\n')

const readme = queryEntry('marketplace.shownReadme', async (repo: string) => {
	const text = beginningOf((await ipcClient.marketplace.readme.invoke(repo)) ?? '')
	return { text, isPlain: text !== '' && !(await isReadInTime(text)) }
})

/** The README of a repository; as plain text where its marks can't be read. */
export function ReadmeCard({ repo }: { repo: string }) {
	const { t } = useLocale()
	const { data, isPending } = useAnswer(readme.queryOptions(repo))
	const { text, isPlain } = data ?? {}
	// Brackets without end take the other font many seconds.
	const plain = <p className="select-text whitespace-pre-wrap wrap-anywhere font-mono text-xs">{text}</p>
	return (
		<Card className="grid grid-cols-1 gap-3 p-4">
			<h3 className="font-medium text-muted-foreground text-xs">README</h3>
			{text && isPlain ? (
				plain
			) : text ? (
				<PluginErrorBoundary key={repo} fallback={plain}>
					<Suspense fallback={<p className="text-muted-foreground">{t('pluginDetail.rendering')}</p>}>
						<Readme repo={repo} text={text} />
					</Suspense>
				</PluginErrorBoundary>
			) : (
				<p className="text-muted-foreground">{t(isPending ? 'pluginDetail.readmeLoading' : 'pluginDetail.noReadme')}</p>
			)}
		</Card>
	)
}
