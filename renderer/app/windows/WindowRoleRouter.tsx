import { type ComponentType, lazy, Suspense } from 'react'
import { MainWindow } from './MainWindow'

/** Read once: a page that gets another query is loaded anew. */
const query = new URLSearchParams(location.search)

const screen = (load: () => Promise<ComponentType>) => lazy(async () => ({ default: await load() }))

/** The screen of each secondary window. A role is offered to people from the day it has its line here. */
const roleScreens: Partial<Record<string, ComponentType>> = {
	assetlibrary: screen(async () => (await import('../../workspace/library/LibraryWindow')).LibraryWindow),
	macrolibrary: screen(async () => (await import('../../workspace/macros/MacroWindow')).MacroWindow),
	settings: screen(async () => (await import('../../settings/window/SettingsWindow')).SettingsWindow),
}

export function WindowRoleRouter() {
	const Screen = roleScreens[query.get('window') ?? ''] ?? MainWindow
	return (
		<Suspense>
			<Screen />
		</Suspense>
	)
}
