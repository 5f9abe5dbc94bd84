import { type ComponentType, Suspense } from 'react'
import type { WindowRole } from '../frame/windows/openWindow'

/** The window's role. Read only once, because a page with another query is loaded anew. */
const role = new URLSearchParams(location.search).get('window') ?? ''

/** The screen of each secondary window. */
const roleScreens: Record<WindowRole, () => Promise<ComponentType>> = {
	aigenerator: async () => (await import('../workspace/generator/GraphGeneratorWindow')).GraphGeneratorWindow,
	assetlibrary: async () => (await import('../workspace/library/LibraryWindow')).LibraryWindow,
	cloud: async () => (await import('../workspace/cloudRoom/CloudRoomWindow')).CloudRoomWindow,
	export: async () => (await import('../workspace/export/ExportWindow')).ExportWindow,
	layers: async () => (await import('../workspace/layers/LayersWindow')).LayersWindow,
	macrolibrary: async () => (await import('../workspace/macros/MacroWindow')).MacroWindow,
	plugins: async () => (await import('../plugins/manager/PluginManagerWindow')).PluginManagerWindow,
	records: async () => (await import('../workspace/records/RecordsWindow')).RecordsWindow,
	settings: async () => (await import('../settings/window/SettingsWindow')).SettingsWindow,
	shortcuts: async () => (await import('../workspace/shortcuts/ShortcutsWindow')).ShortcutsWindow,
	trace: async () => (await import('../agent/trace/TraceWindow')).TraceWindow,
}

const loadMainWindow = async () => (await import('./MainWindow')).MainWindow

let Screen: ComponentType

/**
 * Loads only the code of this window's screen. Call this before the first render, because React shows a screen that is
 * loaded later only after a pause.
 */
export async function loadScreen(): Promise<void> {
	const load = Object.hasOwn(roleScreens, role) ? roleScreens[role as WindowRole] : loadMainWindow
	Screen = await load().catch((error) => () => {
		throw error
	})
}

export const WindowRoleRouter = () => (
	<Suspense>
		<Screen />
	</Suspense>
)
