import { Maximize2, Minimize2 } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { create } from 'zustand'
import { cn } from '#shared'
import { closeLibrary } from '../../canvas/workspace/actions/openPanels'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { useLocale } from '../../core/locale'
import { FloatingPanel, IconButton } from '../../ui'

/** Loaded when the user opens the library, so that the app starts faster. */
const LibraryTabs = lazy(() => import('./LibraryTabs').then((library) => ({ default: library.LibraryTabs })))

/** Kept while the panel is closed, so that it opens again in the same size. */
const usePanel = create(() => ({ isFullscreen: false }))

/** The library as a panel over the canvas. */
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
			// `isDragging` lets the pointer through to the canvas, where the user drops the style. It is set in a timeout,
			// because the browser ends a drag whose element stops taking the pointer at once.
			onDragStart={() => setTimeout(() => setDragging(true))}
			onDragEnd={() => setDragging(false)}
			// In low windows, the 76px leave room for a toolbar of one line.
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
