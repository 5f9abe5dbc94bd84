import { Maximize2 } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { type TextKey, useLocale } from '../../core/locale'
import { SaveIcon } from '../../nodes/assets/SaveButton'
import { FullView, IconButton } from '../../ui'
import { FrameImage } from '../FrameImage'
import { useCover } from './coverRun'
import type { ProjectEntity } from './projectEntities'

const STATUS_KEYS: Partial<Record<string, TextKey>> = {
	pending: 'assets.notGenerated',
	generating: 'assets.generating',
	generated: 'assets.generated',
	failed: 'assets.failed',
}

/** The text for a status. Statuses that plugins have set are unknown here, so they are shown as they are. */
function CoverStatus({ status }: { status: string }) {
	const { t } = useLocale()
	const key = STATUS_KEYS[status]
	return key ? t(key) : status
}

interface CoverFrameProps {
	entity: ProjectEntity
	width: number
	className?: string
}

/** An entity's cover, or its status while there is none. */
export function CoverFrame({ entity, width, className }: CoverFrameProps) {
	const { category, cover, name } = entity
	const { status } = useCover(entity)
	return (
		<div
			className={cn(
				'relative grid w-full place-items-center overflow-hidden rounded-md bg-muted text-muted-foreground text-xs',
				category === 'scene' ? 'aspect-video' : 'aspect-3/2',
				className,
			)}
		>
			{cover ? <FrameImage key={cover} url={cover} width={width} alt={name} /> : <CoverStatus status={status} />}
		</div>
	)
}

/** Shows a picture over the whole window. The button is visible while the pointer is over the parent `group/cover`. */
export function ZoomButton({ url, name, className }: { url: string; name: string; className?: string }) {
	const { t } = useLocale()
	const [isOpen, setOpen] = useState(false)
	return (
		<>
			<IconButton
				size="sm"
				label={t('storyboard.viewLargeOriginal')}
				onClick={() => setOpen(true)}
				className={cn(
					'absolute top-1 right-1 bg-black/55 text-white opacity-0 not-disabled:hover:bg-black/75 not-disabled:hover:text-white focus-visible:opacity-100 group-hover/cover:opacity-100',
					className,
				)}
			>
				<Maximize2 />
			</IconButton>
			{isOpen && (
				<FullView
					label={t('storyboard.viewLarge')}
					onClose={() => setOpen(false)}
					tools={<SaveIcon url={url} name={name} />}
				>
					<img src={url} alt={t('storyboard.original')} draggable={false} />
				</FullView>
			)}
		</>
	)
}
