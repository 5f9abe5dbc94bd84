import type { PluginManifest } from '#shared'
import { readableUrl } from '../core/pageBridge'

/** Each load gets a URL of its own, because a page caches the module that a URL returned, or its error. */
const moduleUrl = ({ id, version }: PluginManifest, main: string): string =>
	`vellora-plugin://${encodeURIComponent(id)}/${main.replace(/^\/+/, '')}?v=${encodeURIComponent(version)}&load=${Date.now()}`

export const importPluginModule = <Module>(manifest: PluginManifest, main: string): Promise<Module> =>
	import(/* @vite-ignore */ readableUrl(moduleUrl(manifest, main)))
