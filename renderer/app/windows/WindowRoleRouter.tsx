import type { ComponentType } from 'react'
import { MainWindow } from './MainWindow'

/** Read once: a page that gets another query is loaded anew. */
const query = new URLSearchParams(location.search)

/** The screen of each secondary window. A role is offered to people from the day it has its line here. */
const roleScreens: Partial<Record<string, ComponentType>> = {}

export function WindowRoleRouter() {
	const Screen = roleScreens[query.get('window') ?? ''] ?? MainWindow
	return <Screen />
}
