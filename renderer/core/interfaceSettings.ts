import { create } from 'zustand'
import { parseJson, readStored, writeStored } from './pageStorage'

export interface InterfaceSettings {
	/** Nodes under the pointer and selected ones glow in the accent. */
	nodeGlow: boolean
	/** Shows toasts on the canvas about what was done. Warnings and errors are always shown. */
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

/** Applies the interface settings to this window, and follows changes made in other windows. */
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
