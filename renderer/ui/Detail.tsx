import type { ReactNode } from 'react'

interface DetailSectionProps {
	title: string
	/** Beside the title, such as a button that copies the content. */
	control?: ReactNode
	children: ReactNode
}

/** A section with a title, in a view that shows the details of a job or a trace. */
export const DetailSection = ({ title, control, children }: DetailSectionProps) => (
	<section className="grid grid-cols-1 gap-1.5">
		<div className="flex min-h-[26px] items-center justify-between">
			<h3 className="font-medium text-muted-foreground text-xs uppercase tracking-wide">{title}</h3>
			{control}
		</div>
		{children}
	</section>
)

export const Facts = ({ children }: { children: ReactNode }) => (
	<dl className="grid select-text grid-cols-[auto_1fr] gap-x-4 gap-y-1 text-xs">{children}</dl>
)

export const Fact = ({ name, children }: { name: string; children: ReactNode }) => (
	<>
		<dt className="text-muted-foreground">{name}</dt>
		<dd className="min-w-0 break-words tabular-nums">{children ?? '—'}</dd>
	</>
)

/** A text as it was written, to be read and copied. */
export const Code = ({ children }: { children: string }) => (
	<pre className="max-h-56 select-text overflow-auto whitespace-pre-wrap break-words rounded-md border bg-background px-2.5 py-2 font-mono text-xs">
		{children}
	</pre>
)
