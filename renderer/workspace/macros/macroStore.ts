import { useEffect, useState } from 'react'
import { type MacroTemplate, readMacro } from '../../canvas/macros/macroTemplate'
import { translateStored } from '../../core/locale'
import { parseJson, readStored } from '../../core/pageStorage'

/** The key of the user's templates in the storage that all windows share. The last one added comes first. */
const KEY = 'canvas_custom_macros_v1'

export function loadOwnMacros(): MacroTemplate[] {
	const stored = parseJson(readStored(KEY))
	return Array.isArray(stored) ? stored.flatMap((entry) => readMacro(entry) ?? []) : []
}

/** Replaces the template with the same id, or else adds it as the first. Throws if the storage is full. */
export function saveOwnMacro(macro: MacroTemplate): void {
	const own = loadOwnMacros()
	const isStored = own.some(({ id }) => id === macro.id)
	write(isStored ? own.map((other) => (other.id === macro.id ? macro : other)) : [macro, ...own])
}

export const deleteOwnMacro = (id: string): void => write(loadOwnMacros().filter((macro) => macro.id !== id))

function write(macros: MacroTemplate[]): void {
	try {
		localStorage.setItem(KEY, JSON.stringify(macros))
	} catch (error) {
		console.error('[macros] the templates could not be stored:', error)
		throw new Error(translateStored('saveMacro.error.storageFull'), { cause: error })
	}
	// The browser sends this event only to the other windows, so this window gets one of its own.
	window.dispatchEvent(new StorageEvent('storage', { key: KEY }))
}

/** The user's own templates. Follows the changes that any window makes to them. */
export function useOwnMacros(): MacroTemplate[] {
	const [own, setOwn] = useState(loadOwnMacros)
	useEffect(() => {
		const follow = ({ key }: StorageEvent) => key === KEY && setOwn(loadOwnMacros())
		window.addEventListener('storage', follow)
		return () => window.removeEventListener('storage', follow)
	}, [])
	return own
}
