/*
 * Loads code from a plugin's folder and connects it to the app in two ways. Registration checks
 * the exports of the `nodeEntry` module, wraps its adapters in `checkAnswers`, stores the
 * contribution and then broadcasts the change. A direct call loads one module, runs its function
 * with the plugin's settings as `this`, and turns a failure into an error with credentials hidden.
 * Both wait for `assertTrustedPlugin` before they load anything.
 */
import * as z from 'zod'
import { hideCredentials, type VendorAdapters } from '#ai'
import { AI_TASKS, errorText, mapValues } from '#shared'
import { broadcast } from '../../ipc/push'
import { checkAnswers } from './checkAnswers'
import { registerPluginContribution } from './contributions'
import { getPluginManifest } from './manifest'
import { requireFresh } from './modules'
import { assertTrustedPlugin, resolvePluginEntryPath, resolvePluginModulePath } from './pluginGuard'
import { pluginSettingsOf } from './pluginSettingsOf'
import { runPluginCode } from './runPluginCode'

type AnyFunction = (...args: unknown[]) => unknown
const isFunction = (value: unknown): value is AnyFunction => typeof value === 'function'

/** What a plugin's `nodeEntry` module exports. */
const nodeEntryExports = z.object({
	providers: z
		.record(
			z.string(),
			z.custom<VendorAdapters>(
				(value) => typeof value === 'object' && value !== null && Object.values(value).every(isFunction),
			),
		)
		.default({}),
	providerKeys: z
		.record(z.string(), z.object({ keyLabel: z.string().optional(), required: z.boolean().optional() }))
		.optional(),
	jobs: z.array(z.object({ type: z.string().min(1), modality: z.string(), task: z.enum(AI_TASKS) })).optional(),
})

/** Loads the plugin's `nodeEntry` module, and registers the vendors and job types that it exports. */
export async function registerPluginProvider(id: string): Promise<void> {
	// Has to come before `requireFresh`, because loading a module already runs its top-level code.
	await assertTrustedPlugin(id)
	const { name, version, nodeEntry } = (await getPluginManifest(id)) ?? {}
	if (!nodeEntry) throw new Error(`plugin "${id}" has no nodeEntry`)
	const exported = nodeEntryExports.safeParse(requireFresh(id, resolvePluginEntryPath(id, nodeEntry)))
	if (!exported.success)
		throw new Error(`plugin "${id}" exports what is no provider: ${z.prettifyError(exported.error)}`)
	const meta = { id, name: name!, version: version!, builtin: false }
	const providers = mapValues(exported.data.providers, (adapters, type) =>
		checkAnswers({ pluginId: id, vendor: type }, adapters),
	)
	// `providers` stands after the spread, so that the wrapped adapters replace the raw ones from
	// `exported.data`.
	registerPluginContribution({ meta, ...exported.data, providers })
	broadcast('providers:changed')
}

/** Calls the function that a plugin's module exports, which can read the plugin's settings from `this.settings`. */
export async function callPluginModule(id: string, modulePath: string, args: unknown[]): Promise<unknown> {
	await assertTrustedPlugin(id)
	const exported = requireFresh(id, resolvePluginModulePath(id, modulePath))
	// Accepts a function as the whole export or as `default`. An export of `null` ends in the
	// error below, not in a TypeError.
	const callable = isFunction(exported) ? exported : (exported as { default?: unknown } | null)?.default
	if (!isFunction(callable)) throw new Error(`Module "${modulePath}" does not export a callable default`)
	const settings = pluginSettingsOf(id)
	try {
		// Without `await`, a rejected promise would leave the `try` block and skip the `catch`, so
		// its message would keep its credentials.
		return await runPluginCode(id, () => callable.apply({ settings }, args))
	} catch (error) {
		throw new Error(hideCredentials(withCause(error), { providerId: id, type: id, apiKey: '', settings }))
	}
}

/** Adds the cause, because "fetch failed" alone doesn't tell the plugin's author that a service isn't running. */
function withCause(error: unknown): string {
	// `Object()` turns a missing cause into an empty object, so destructuring can't throw. With an
	// empty message and the code ECONNREFUSED, the code is added.
	const { message, code } = Object(Object(error).cause)
	return [errorText(error), message || code].filter(Boolean).join(': ')
}
