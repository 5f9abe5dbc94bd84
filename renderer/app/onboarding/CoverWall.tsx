import type { ReactNode } from 'react'
import { cn } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'

const COLUMNS = 4

/**
 * Shows pictures of the built-in styles beside the text of the first screens. These are decoration, so the mouse, the
 * keyboard and screen readers ignore them.
 */
export function CoverWall({ children }: { children: ReactNode }) {
	const styles = useAnswer(queryOf(ipcClient.styles.list)).data ?? []
	const covers = styles.flatMap(({ builtin, coverAssetUrl }) => (builtin && coverAssetUrl) || [])
	const columns = Array.from({ length: COLUMNS }, (_, column) => covers.filter((_, at) => at % COLUMNS === column))
	return (
		<div className="relative h-full overflow-clip bg-background">
			<div aria-hidden className="pointer-events-none absolute inset-y-0 right-0 left-words overflow-clip">
				{covers.length > 0 && (
					// Larger than the area beside the text, because it is rotated.
					<div className="-top-[14vh] -left-[6%] absolute flex w-[max(124%,115vh)] origin-[50%_64vh] rotate-8 animate-emerge">
						{columns.map((column, at) => (
							<div
								key={column[0]}
								className={cn('h-max w-1/4 animate-drift', at % 2 === 1 && '[animation-direction:reverse]')}
							>
								{column.map((cover) => (
									<img
										key={cover}
										src={cover}
										alt=""
										draggable={false}
										className="aspect-4/3 w-full rounded-[20px] object-cover p-1.5"
									/>
								))}
							</div>
						))}
					</div>
				)}
				<div className="absolute inset-y-0 left-0 w-2/5 bg-linear-to-r from-background to-transparent" />
			</div>
			{children}
		</div>
	)
}
