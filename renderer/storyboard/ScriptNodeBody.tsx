import { lazy, Suspense } from 'react'
import type { NodeBodyProps } from '../contributions/nodeUi'
import { Spinner } from '../ui'

const StoryboardBoard = lazy(() => import('./StoryboardBoard'))

/** The code of `StoryboardBoard` is loaded when the first script node is shown. */
export const ScriptNodeBody = (props: NodeBodyProps) => (
	<Suspense
		fallback={
			<div className="grid h-full place-items-center">
				<Spinner />
			</div>
		}
	>
		<StoryboardBoard {...props} />
	</Suspense>
)
