import { errorText, Failure, type PluginManifest, type Reason, reason, type Why, withDetail } from '#shared'
import { importPluginModule } from '../../contributions/importPluginModule'
import type { PluginContext } from '../context/buildPluginContext'
import { loadingMark } from './loadingMark'
import type { PluginMigration } from './migratePlugin'

/** An instance of a plugin's class, which may or may not extend `VelloraPlugin`. */
export interface PluginInstance {
	migrations?: PluginMigration[]
	onload?(): unknown
	onunload?(): unknown
}

type PluginClass = new (manifest: PluginManifest, context: PluginContext) => PluginInstance

/** Replaces the address of a plugin's module by its file name, because the address holds a secret of this run. */
const withoutAddress = (message: string): string => message.replace(/https?:\/\/\S+\/([^\s/?]+)\?\S*/g, '$1')

/**
 * Says why a plugin's code has failed. If a file is missing, the browser only names the plugin's module, although the
 * missing file may be one that this module imports.
 */
function whyOfCode(thrown: unknown): Why {
	const message = withoutAddress(errorText(thrown))
	const file = /^Failed to fetch dynamically imported module: (.+)/.exec(message)?.[1]
	return file ? reason('pluginFileMissing', { file }) : message
}

/** Imports a plugin's code, creates its instance and runs `onload`. `prepare` is called right before `onload`. */
export async function loadPluginModule(
	manifest: PluginManifest,
	context: PluginContext,
	prepare: (instance: PluginInstance) => Promise<void>,
): Promise<PluginInstance> {
	const { id, main } = manifest
	if (!main) throw new Error(`plugin "${id}" has no renderer entry (data-only)`)
	const step = async <Result>(failure: Reason, run: () => Result | Promise<Result>): Promise<Result> => {
		try {
			return await run()
		} catch (cause) {
			throw new Failure(withDetail(failure, whyOfCode(cause)), { cause })
		}
	}

	const module = await step(reason('pluginNotImported', { id, file: main }), () =>
		importPluginModule<{ default?: unknown }>(manifest, main),
	)
	const Plugin = module.default
	if (typeof Plugin !== 'function') throw new Failure(reason('pluginWithoutClass', { id }))
	const instance = await step(reason('pluginNotMade', { id }), () =>
		loadingMark.during(id, () => new (Plugin as PluginClass)(manifest, context)),
	)
	await step(reason('pluginNotMigrated', { id }), () => prepare(instance))
	await step(reason('pluginNotLoaded', { id }), () => loadingMark.during(id, () => instance.onload?.()))
	return instance
}
