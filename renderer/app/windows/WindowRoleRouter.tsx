/*
 * Chooses the screen of this page by the `window` parameter in its address. Each screen is
 * imported when it is first rendered, so a window doesn't load the screens of the other roles, and
 * the router suspends meanwhile. A missing or unknown role leads to the main window.
 */
import { type ComponentType, lazy } from 'react'
import type { WindowRole } from './openWindow'

/** Read once: a page that gets another query is loaded anew. */
const role = new URLSearchParams(location.search).get('window') ?? ''

/**
 * `lazy` expects a module with a `default`, but these screens are named exports, so each is
 * wrapped in such an object.
 */
const screen = (load: () => Promise<ComponentType>) => lazy(async () => ({ default: await load() }))

/** The screen of each secondary window. */
const roleScreens: Record<WindowRole, ComponentType> = {
	aigenerator: screen(
		async () => (await import('../../workspace/generator/GraphGeneratorWindow')).GraphGeneratorWindow,
	),
	assetlibrary: screen(async () => (await import('../../workspace/library/LibraryWindow')).LibraryWindow),
	cloud: screen(async () => (await import('../../workspace/cloudRoom/CloudRoomWindow')).CloudRoomWindow),
	export: screen(async () => (await import('../../workspace/export/ExportWindow')).ExportWindow),
	layers: screen(async () => (await import('../../workspace/layers/LayersWindow')).LayersWindow),
	macrolibrary: screen(async () => (await import('../../workspace/macros/MacroWindow')).MacroWindow),
	plugins: screen(async () => (await import('../../plugins/manager/PluginManagerWindow')).PluginManagerWindow),
	records: screen(async () => (await import('../../workspace/records/RecordsWindow')).RecordsWindow),
	settings: screen(async () => (await import('../../settings/window/SettingsWindow')).SettingsWindow),
	shortcuts: screen(async () => (await import('../../workspace/shortcuts/ShortcutsWindow')).ShortcutsWindow),
	trace: screen(async () => (await import('../../agent/trace/TraceWindow')).TraceWindow),
}

/**
 * Lazy as well, so that the router doesn't run that module's `registerNodes()` in every window.
 */
const MainWindow = screen(async () => (await import('./MainWindow')).MainWindow)

export function WindowRoleRouter() {
	// A plain lookup would also find inherited members: `?window=toString` would give a function
	// that is no screen. With `hasOwn` it gives the main window.
	const Screen = Object.hasOwn(roleScreens, role) ? roleScreens[role as WindowRole] : MainWindow
	return <Screen />
}
