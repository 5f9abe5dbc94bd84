import { Maximize2, Minimize2 } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { create } from 'zustand'
import { cn } from '#shared'
import { closeLibrary } from '../../canvas/workspace/actions/openPanels'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { useLocale } from '../../core/locale'
import { FloatingPanel, IconButton } from '../../ui'

/** Read when somebody opens it: a start has no use for it. */
const LibraryTabs = lazy(() => import('./LibraryTabs').then((library) => ({ default: library.LibraryTabs })))

/** Outlives the panel: people find it as they left it. */
const usePanel = create(() => ({ isFullscreen: false }))

/** Where people find what they can put on the canvas, over the canvas itself. */
export function Library() {
	return useWorkspace((workspace) => workspace.library) ? <LibraryPanel /> : null
}

function LibraryPanel() {
	const { t } = useLocale()
	const { isFullscreen } = usePanel()
	const [isDragging, setDragging] = useState(false)
	return (
		<FloatingPanel
			label={t('node.overlay.library.label')}
			onClose={closeLibrary}
			// On small screens it ends above the toolbar. What is dragged out goes to the canvas below. Hidden at once, the panel would end the drag.
			onDragStart={() => setTimeout(() => setDragging(true))}
			onDragEnd={() => setDragging(false)}
			className={cn(
				'animate-appear transition-opacity',
				isFullscreen ? 'inset-3' : 'inset-x-6 top-[7.5%] mx-auto h-[min(85%,calc(92.5%-76px))] max-w-[1080px]',
				isDragging && 'pointer-events-none opacity-25',
			)}
		>
			<Suspense>
				<LibraryTabs
					onClose={closeLibrary}
					controls={
						<IconButton
							label={t(`assetLibrary.fullscreen.tooltip.${isFullscreen ? 'exit' : 'enter'}`)}
							onClick={() => usePanel.setState({ isFullscreen: !isFullscreen })}
						>
							{isFullscreen ? <Minimize2 /> : <Maximize2 />}
						</IconButton>
					}
				/>
			</Suspense>
		</FloatingPanel>
	)
}
