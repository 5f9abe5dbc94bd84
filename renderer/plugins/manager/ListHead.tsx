import { Search } from 'lucide-react'
import type { ReactNode } from 'react'
import { Input } from '../../ui'

interface ListHeadProps {
	/** A text that says what the list holds. */
	children: ReactNode
	searchLabel: string
	query: string
	onSearch(query: string): void
}

/** The line above a list of plugins, with its search field. */
export const ListHead = ({ children, searchLabel, query, onSearch }: ListHeadProps) => (
	<div className="flex flex-wrap items-center gap-x-4 gap-y-2">
		<p className="min-w-60 flex-1 text-pretty text-muted-foreground">{children}</p>
		<Input
			icon={<Search />}
			value={query}
			placeholder={searchLabel}
			aria-label={searchLabel}
			onChange={(event) => onSearch(event.target.value)}
			className="w-60"
		/>
	</div>
)
