import { create } from 'zustand'
import { parseJson, readStored, writeStored } from '../../core/pageStorage'
import { formatShortcut } from '../shortcuts/accelerator'
import { COMMANDS, type CommandName } from './commands'

const STORAGE_KEY = 'vellora:shortcuts'
const NAMES = Object.keys(COMMANDS) as CommandName[]

type Keys = Readonly<Record<CommandName, string>>

const DEFAULT_KEYS = Object.fromEntries(NAMES.map((name) => [name, COMMANDS[name].key])) as Keys

function load(): Keys {
	const recorded = parseJson(readStored(STORAGE_KEY)) as Partial<Record<string, unknown>> | null | undefined
	const keyOf = (name: CommandName) => {
		const key = recorded?.[name]
		return typeof key === 'string' ? key : DEFAULT_KEYS[name]
	}
	return Object.fromEntries(NAMES.map((name) => [name, keyOf(name)])) as Keys
}

/** The keys in force, such as `Ctrl+Shift+G`. */
export const useCommandKeys = create<Keys>()(load)

export const keysInForce = () => Object.entries(useCommandKeys.getState()) as [CommandName, string][]

/** A command's key as it is shown to the user, or an empty text if it has none. */
export const useKeyOf = (name: CommandName): string => formatShortcut(useCommandKeys((keys) => keys[name]))

/** Sets the keys of commands. They hold at once, in the other windows too, and after a restart. */
export function recordKeys(keys: Partial<Keys>): void {
	useCommandKeys.setState(keys)
	const recorded = keysInForce().filter(([name, key]) => key !== DEFAULT_KEYS[name])
	writeStored(STORAGE_KEY, recorded.length > 0 ? JSON.stringify(Object.fromEntries(recorded)) : undefined)
}

export const resetKeys = (): void => recordKeys(DEFAULT_KEYS)

/** Applies the shortcuts that the user changes in another window. The returned function ends this. */
export function followCommandKeys(): () => void {
	const follow = ({ key }: StorageEvent) => key === STORAGE_KEY && useCommandKeys.setState(load())
	window.addEventListener('storage', follow)
	return () => window.removeEventListener('storage', follow)
}
