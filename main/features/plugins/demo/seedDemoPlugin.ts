import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { PluginManifest } from '#shared'
import { appDir } from '../../../core/appDir'
import { readPackage } from '../../../core/readPackage'
import { pluginDirFor } from '../manifest'
import service from './askService.js?raw'
import source from './minidemo.js?raw'

const manifest: PluginManifest = {
	id: 'minidemo',
	name: 'Mini Demo Plugin',
	version: '0.0.1',
	description: 'Load-chain smoke test: registers a custom node body + adds a node.',
	main: 'main.js',
	trust: 'trusted',
	categories: ['node'],
}

/** Whoever runs the app from its source finds a plugin to begin with. It isn't enabled. */
export async function seedDemoPlugin(): Promise<void> {
	if (readPackage(appDir)) return
	const folder = pluginDirFor(manifest.id)
	await mkdir(folder, { recursive: true })
	await writeFile(join(folder, 'manifest.json'), JSON.stringify(manifest, null, 2))
	await writeFile(join(folder, 'main.js'), source)
	await writeFile(join(folder, 'askService.js'), service)
}
