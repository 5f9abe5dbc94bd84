import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { PluginManifest } from '#shared'
import { appDir } from '../../../core/appDir'
import { readPackage } from '../../../core/readPackage'
import { pluginDirFor } from '../manifest'
import main from './main.js?raw'
import service from './service.js?raw'

/** Writes the demo plugin into the plugins folder, without enabling it. Only done if the app runs from its source. */
export async function seedDemoPlugin(): Promise<void> {
	if (readPackage(appDir)) return
	const id = 'minidemo'
	const folder = pluginDirFor(id)
	const manifest: PluginManifest = {
		id,
		// The name is in both languages, because the user hasn't picked one at the first start.
		name: 'Demo · 示例',
		version: '1.0.0',
		description: `Learn here how plugins are written · 从这里学写插件: ${folder}`,
		main: 'main.js',
		nodeEntry: 'service.js',
		trust: 'trusted',
	}
	await mkdir(folder, { recursive: true })
	await writeFile(join(folder, 'manifest.json'), JSON.stringify(manifest, null, 2))
	await writeFile(join(folder, 'main.js'), main)
	await writeFile(join(folder, 'service.js'), service)
}
