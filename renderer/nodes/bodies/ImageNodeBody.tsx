/*
 * Shows a picture node's results: a placeholder body if there are none, the first result while the
 * grid is closed, or all of them in a `ResultGrid`. Whether the grid is open is stored in the
 * node's data, not in component state. `toggleGrid` and `pickPrimary` change that data, and the
 * body follows from it.
 */
import { Image } from 'lucide-react'
import type { ReactNode } from 'react'
import { nodeDisplayName } from '#shared'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { useLocale } from '../../core/locale'
import { Tooltip } from '../../ui'
import { textsOf } from '../nodeFields'
import { KeepEvents } from './KeepEvents'
import { ExpandToggle, GridBadge, pickPrimary, ResultGrid, toggleGrid } from './ResultGrid'
import { BodyWithoutResults, RunNotice } from './RunStates'
import { StoredPicture } from './StoredPicture'

export function ImageNodeBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	const { data = {} } = node
	const stored = textsOf(data.assetUrls)
	// The list wins over the single `imageUrl`, which counts only if the list has no texts. After
	// the check below, `urls[0]` is sure to exist.
	const urls = stored.length > 0 ? stored : textsOf([data.imageUrl])
	if (urls.length === 0) return <BodyWithoutResults node={node} icon={<Image />} />
	// A stored `expanded` has no effect on a node with fewer than two pictures, since there would
	// be no toggle to close the grid.
	const isOpen = data.expanded === true && urls.length > 1
	return (
		<div className="absolute inset-0">
			{urls.length > 1 && (
				<ExpandToggle count={urls.length} unit={t('image.unit')} isOpen={isOpen} onToggle={() => toggleGrid(node.id)} />
			)}
			{isOpen ? (
				<ResultGrid
					node={node}
					urls={urls}
					renderCell={(url, index, cell) => (
						<PickableCell isPrimary={index === 0} onPick={() => pickPrimary(node.id, index, 'imageUrl')}>
							<StoredPicture url={url} {...cell} alt={`${nodeDisplayName(node)} ${index + 1}`} />
						</PickableCell>
					)}
				/>
			) : (
				<StoredPicture url={urls[0]!} width={node.width} height={node.height} alt={nodeDisplayName(node)} />
			)}
			<RunNotice node={node} />
		</div>
	)
}

/**
 * The whole cell is the button, so a click anywhere on the picture picks it. Picking the first
 * one, which is already primary, just closes the grid.
 */
function PickableCell({ isPrimary, onPick, children }: { isPrimary: boolean; onPick(): void; children: ReactNode }) {
	const { t } = useLocale()
	return (
		<KeepEvents className="size-full">
			<Tooltip text={t(isPrimary ? 'image.primary.title' : 'image.makePrimary')}>
				<button
					type="button"
					onClick={onPick}
					className="size-full cursor-pointer rounded-lg focus-visible:outline-4 focus-visible:-outline-offset-4"
				>
					{children}
				</button>
			</Tooltip>
			{isPrimary && <GridBadge>{t('image.primary')}</GridBadge>}
		</KeepEvents>
	)
}
