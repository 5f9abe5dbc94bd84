import { create } from 'zustand'
import { parseJson, readStored, writeStored } from './pageStorage'

export interface InterfaceSettings {
	/** Nodes under the pointer and selected ones glow in the accent. */
	nodeGlow: boolean
	/** Says in passing what was done. Warnings and errors are shown either way. */
	toastEnabled: boolean
}

const STORAGE_KEY = 'vellora:interface-settings'

function load(): InterfaceSettings {
	const stored = parseJson(readStored(STORAGE_KEY)) as Partial<InterfaceSettings> | null | undefined
	return { nodeGlow: stored?.nodeGlow !== false, toastEnabled: stored?.toastEnabled !== false }
}

export const useInterfaceSettings = create<InterfaceSettings>()(load)

export function changeInterfaceSettings(change: Partial<InterfaceSettings>): void {
	useInterfaceSettings.setState(change)
	writeStored(STORAGE_KEY, JSON.stringify(useInterfaceSettings.getState()))
}

/** Shows them in this window, and takes over what is changed in another one. */
export function startInterfaceSettings(): void {
	const show = ({ nodeGlow }: InterfaceSettings) => {
		document.documentElement.toggleAttribute('data-node-glow', nodeGlow)
	}
	show(useInterfaceSettings.getState())
	useInterfaceSettings.subscribe(show)
	window.addEventListener('storage', ({ key }) => {
		if (key === STORAGE_KEY) useInterfaceSettings.setState(load())
	})
}
