import { errorText, type PluginManifest } from '#shared'
import { importPluginModule } from '../../contributions/importPluginModule'
import type { PluginContext } from '../context/buildPluginContext'
import type { PluginMigration } from './migratePlugin'

/** What a plugin's class makes, whether or not it extends `VelloraPlugin`. */
export interface PluginInstance {
	migrations?: PluginMigration[]
	onload?(): unknown
	onunload?(): unknown
}

type PluginClass = new (manifest: PluginManifest, context: PluginContext) => PluginInstance

/** Messages tell the file's name, never its address: that holds this run's secret. */
const withoutAddress = (message: string): string => message.replace(/https?:\/\/\S+\/([^\s/?]+)\?\S*/g, '$1')

/** Runs a plugin's code until it is at work. `prepare` comes before its `onload`. */
export async function loadPluginModule(
	manifest: PluginManifest,
	context: PluginContext,
	prepare: (instance: PluginInstance) => Promise<void>,
): Promise<PluginInstance> {
	const { id, main } = manifest
	if (!main) throw new Error(`plugin "${id}" has no renderer entry (data-only)`)
	const step = async <Result>(failure: string, run: () => Result | Promise<Result>): Promise<Result> => {
		try {
			return await run()
		} catch (cause) {
			throw new Error(`${failure}: ${withoutAddress(errorText(cause))}`, { cause })
		}
	}

	const module = await step(`failed to import plugin "${id}" from ${main}`, () =>
		importPluginModule<{ default?: unknown }>(manifest, main),
	)
	const Plugin = module.default
	if (typeof Plugin !== 'function') {
		throw new Error(`plugin "${id}" has no valid default export (a VelloraPlugin class)`)
	}
	const instance = await step(`plugin "${id}" constructor threw`, () => new (Plugin as PluginClass)(manifest, context))
	await step(`plugin "${id}" pre-load (migration) threw`, () => prepare(instance))
	await step(`plugin "${id}" onload() threw`, () => instance.onload?.())
	return instance
}
