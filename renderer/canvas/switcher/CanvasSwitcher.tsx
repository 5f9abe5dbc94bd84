import { ChevronDown, Folder } from 'lucide-react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { Popover, PopoverContent, PopoverTrigger } from '../../ui'
import { ProjectList } from './ProjectList'
import type { CanvasManifestState } from './useCanvasManifest'

/** Names the open canvas, and leads to the others. */
export function CanvasSwitcher({ manifest, ...actions }: CanvasManifestState) {
	const { t } = useLocale()
	const project = manifest?.projects.find(({ id }) => id === manifest.activeProjectId)
	const canvas = project?.canvases.find(({ id }) => id === manifest?.activeCanvasId)
	if (!actions.loaded) return null
	return (
		<Popover>
			<PopoverTrigger>
				<button
					type="button"
					data-canvas-name
					data-tooltip={t('canvasSwitcher.toggle.tooltip')}
					className="surface-floating fixed top-edge left-edge z-30 flex h-10 max-w-80 items-center gap-2 rounded-xl px-3.5 transition hover:bg-accent"
				>
					<Folder />
					<span className="flex min-w-0 whitespace-pre *:overflow-hidden *:text-ellipsis">
						<span className={cn('shrink-0 font-semibold', canvas?.name ? 'max-w-30' : 'max-w-full')}>
							{project?.name || t('canvasSwitcher.defaultProject') || t('canvasSwitcher.default')}
						</span>
						{canvas?.name && <span className="text-muted-foreground"> / {canvas.name}</span>}
					</span>
					<ChevronDown />
				</button>
			</PopoverTrigger>
			{manifest && (
				<PopoverContent
					className="w-[260px] p-1.5"
					onOpenAutoFocus={showOpenCanvas}
					// The list stays open while a dialog asks about a deletion, because the focus comes back after that.
					onFocusOutside={(event) => event.preventDefault()}
					// In a name field, Escape closes the field only.
					onEscapeKeyDown={(event) => event.target instanceof HTMLInputElement && event.preventDefault()}
				>
					<ProjectList manifest={manifest} {...actions} />
				</PopoverContent>
			)}
		</Popover>
	)
}

/** Focuses the open canvas in the list and scrolls to it, because hundreds of others may come first. */
function showOpenCanvas(event: Event): void {
	const current = (event.currentTarget as Element).querySelectorAll<HTMLElement>('[aria-current]')
	const open = [...current].at(-1)
	if (!open) return
	event.preventDefault()
	open.focus({ preventScroll: true })
	// The list only gets its height when it is placed in the window.
	requestAnimationFrame(() => open.scrollIntoView({ block: 'center' }))
}
