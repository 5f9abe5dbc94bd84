import type { PluginManifest } from '#shared'
import { readableUrl } from '../core/pageBridge'

/** A page keeps what an address gave it, errors too: no two loads have the same one. */
const moduleUrl = ({ id, version }: PluginManifest, main: string): string =>
	`vellora-plugin://${encodeURIComponent(id)}/${main.replace(/^\/+/, '')}?v=${encodeURIComponent(version)}&load=${Date.now()}`

export const importPluginModule = <Module>(manifest: PluginManifest, main: string): Promise<Module> =>
	import(/* @vite-ignore */ readableUrl(moduleUrl(manifest, main)))
