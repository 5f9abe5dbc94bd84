import { lazy, Suspense } from 'react'
import { PluginErrorBoundary } from '../../contributions/PluginErrorBoundary'
import { queryEntry, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { Card } from '../../ui'
import { isReadInTime } from './isReadInTime'

const Readme = lazy(() => import('./Readme'))

/** Longer READMEs are cut, because they could block the window. A list takes time quadratic in its lines. */
const MAX_CHARACTERS = 50_000
const MAX_LINES = 2000
const beginningOf = (text: string): string => text.slice(0, MAX_CHARACTERS).split('\n', MAX_LINES).join('\n')

const readme = queryEntry('marketplace.shownReadme', async (repo: string) => {
	const text = beginningOf((await ipcClient.marketplace.readme.invoke(repo)) ?? '')
	return { text, isPlain: text !== '' && !(await isReadInTime(text)) }
})

/** The README of a repository. Shown as plain text if formatting it fails or takes too long. */
export function ReadmeCard({ repo }: { repo: string }) {
	const { t } = useLocale()
	const { data, isPending } = useAnswer(readme.queryOptions(repo))
	const { text, isPlain } = data ?? {}
	// Monospaced, because the browser takes many seconds to lay out thousands of brackets in a row in the usual font.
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
