import { lazy, Suspense } from 'react'
import { cn } from '#shared'

const Markdown = lazy(() => import('./Markdown'))

/** Text with Markdown marks; the plain text stands until the reader of the marks has loaded. */
export const LazyMarkdown = ({ text, className }: { text: string; className?: string }) => (
	<div className={cn('prose-text select-text', className)}>
		<Suspense fallback={<p className="whitespace-break-spaces">{text}</p>}>
			<Markdown text={text} />
		</Suspense>
	</div>
)
