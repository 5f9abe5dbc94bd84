import { lazy, Suspense } from 'react'
import { cn } from '#shared'

const Markdown = lazy(() => import('./Markdown'))

/** Renders Markdown. The plain text is shown until the Markdown library has loaded. */
export const LazyMarkdown = ({ text, className }: { text: string; className?: string }) => (
	<div className={cn('prose-text select-text', className)}>
		<Suspense fallback={<p className="whitespace-break-spaces">{text}</p>}>
			<Markdown text={text} />
		</Suspense>
	</div>
)
