/*
 * Shows the films of a video node, or the state of its run as long as there are none. The URLs are
 * read from the node's data on each render, and the first one is the primary film. Closed, only
 * that film is shown; open, all of them are in a grid where another can be made the primary one.
 * The notice about a run lies on top in both cases, so earlier results stay visible during a new
 * run or after a failed one.
 */
import { Video } from 'lucide-react'
import { nodeDisplayName } from '#shared'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { useLocale } from '../../core/locale'
import { Button, Tooltip } from '../../ui'
import { textsOf } from '../nodeFields'
import { KeepEvents } from './KeepEvents'
import { ExpandToggle, GridBadge, pickPrimary, ResultGrid, toggleGrid } from './ResultGrid'
import { BodyWithoutResults, RunNotice } from './RunStates'
import { VideoPlayer } from './VideoPlayer'

export function VideoNodeBody({ node }: NodeBodyProps) {
	const { data = {} } = node
	const { t } = useLocale()
	const stored = textsOf(data.assetUrls)
	// A node without a list of assets may still have a single `videoUrl`, which then counts as a
	// list of one. If that is missing too, the list is empty.
	const urls = stored.length > 0 ? stored : textsOf([data.videoUrl])
	const [posterUrl] = textsOf([data.posterUrl])
	if (urls.length === 0) return <BodyWithoutResults node={node} icon={<Video />} />
	// `expanded` can still be set when only one film is left, so the count is checked as well.
	// Otherwise a single film would sit in a grid without a toggle to close it.
	const isOpen = data.expanded === true && urls.length > 1
	return (
		<div className="absolute inset-0">
			{urls.length > 1 && (
				<ExpandToggle
					count={urls.length}
					unit={t('video.clipUnit')}
					isOpen={isOpen}
					onToggle={() => toggleGrid(node.id)}
				/>
			)}
			{isOpen ? (
				<ResultGrid
					node={node}
					urls={urls}
					renderCell={(url, index, { width }) => (
						<>
							<VideoPlayer
								url={url}
								posterUrl={index === 0 ? posterUrl : undefined}
								width={width}
								label={`${nodeDisplayName(node)} ${index + 1}`}
							/>
							{index === 0 ? (
								<GridBadge>{t('video.primary')}</GridBadge>
							) : (
								<MakeFirst number={index + 1} onPick={() => pickPrimary(node.id, index, 'videoUrl')} />
							)}
						</>
					)}
				/>
			) : (
				<VideoPlayer url={urls[0]!} posterUrl={posterUrl} width={node.width} label={nodeDisplayName(node)} />
			)}
			<RunNotice node={node} />
		</div>
	)
}

/**
 * `number` counts from 1 for the reader, while `onPick` passes on the index from 0: the third film
 * shows 3 and picks index 2.
 */
function MakeFirst({ number, onPick }: { number: number; onPick(): void }) {
	const { t } = useLocale()
	return (
		<KeepEvents className="absolute inset-x-2 top-2 flex items-center justify-between">
			<span className="rounded-md bg-black/60 px-1.5 py-0.5 font-semibold text-white text-xs">{number}</span>
			<Tooltip text={t('video.setPrimary')}>
				<Button size="sm" look="quiet" onClick={onPick} className="bg-black/60 text-white hover:bg-black/75!">
					{t('video.setMain')}
				</Button>
			</Tooltip>
		</KeepEvents>
	)
}
