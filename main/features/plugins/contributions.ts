/*
 * Keeps the register of what each plugin adds to the main process, and passes the parts on to the
 * vendor adapters, the job processors and the provider settings. Registering first removes the
 * plugin's former contribution, then adds the new one and stores it. Removal depends on that
 * stored entry, because it names the adapters and processors to take back. The lists of packs and
 * node types are read from the same map.
 */
import {
	type AsyncMediaAdapter,
	lipsyncAdapterFor,
	musicAdapterFor,
	type ProviderContext,
	registerVendorAdapters,
	speechAdapterFor,
	unregisterVendorAdapters,
	type VendorAdapters,
	videoAdapterFor,
} from '#ai'
import type { AiTask, PluginMeta, PluginNodeDefinition } from '#shared'
import { filledText, numberOf } from '../jobs/jobInput'
import type { JobProcessor } from '../jobs/processors/jobProcessor'
import { registerJobProcessor, unregisterJobProcessor } from '../jobs/processors/jobProcessors'
import { makeRouteProcessor } from '../jobs/processors/routeProcessor'
import { removePluginVendors, setPluginAwaited, setPluginVendors } from '../providers/contributedVendors'
import { corePlugin } from './corePlugin'
import { listEnabledPlugins } from './enabledPlugins'
import { pluginSettingsOf } from './pluginSettingsOf'

/** What a plugin adds to the main process. */
export interface PluginContribution {
	meta: PluginMeta
	/** The adapters of each vendor type. */
	providers?: Record<string, VendorAdapters>
	/** How the settings ask for a vendor type's key. */
	providerKeys?: Record<string, { keyLabel?: string; required?: boolean }>
	jobs?: { type: string; modality: string; task: AiTask }[]
	nodes?: PluginNodeDefinition[]
}

interface Registered extends PluginContribution {
	/**
	 * Kept because `unregisterJobProcessor` is given the very object that was registered, and
	 * `processorFor` makes a new one at each call.
	 */
	processors: [jobType: string, processor: JobProcessor][]
}

/**
 * The core entry is there from the start. It brings only nodes, and as `builtin` it can't be
 * unregistered.
 */
const registered = new Map<string, Registered>([[corePlugin.meta.id, { ...corePlugin, processors: [] }]])

setPluginAwaited(async () => {
	// A plugin that arrives while the list is read counts as awaited.
	const before = new Set(registered.keys())
	const plugins = await listEnabledPlugins()
	// Awaited are enabled, trusted plugins with a `nodeEntry` that had not registered when the
	// check began.
	return plugins.some(({ id, manifest }) => manifest.nodeEntry && manifest.trust === 'trusted' && !before.has(id))
})

type AdapterMaker = (context: ProviderContext, modelId: string) => AsyncMediaAdapter<never>

const makers: Partial<Record<string, AdapterMaker>> = {
	video: videoAdapterFor,
	audio: speechAdapterFor,
	music: musicAdapterFor,
	lipsync: lipsyncAdapterFor,
}

function processorFor({ type, modality, task }: { type: string; modality: string; task: AiTask }): JobProcessor {
	const createBackend = (context: ProviderContext, modelId: string) => {
		const make = makers[modality]
		// Thrown when a backend is created, not when the plugin registers. A job with the modality
		// `image`, for example, registers, but finds no entry in `makers`.
		if (!make) throw new Error(`Jobs of type "${type}" can't run: no vendor is asked for "${modality}" this way`)
		return make(context, modelId) as AsyncMediaAdapter<unknown>
	}
	return makeRouteProcessor(task, createBackend, async ({ prompt, voice, durationSec }) => ({
		prompt: String(prompt ?? ''),
		voice: filledText(voice),
		durationSec: numberOf(durationSec),
	}))
}

/** Replaces what the plugin has added before. */
export function registerPluginContribution(contribution: PluginContribution): void {
	const { meta, providers = {}, providerKeys = {}, jobs = [] } = contribution
	// Has to come before the new parts are added. Adapters and vendors are removed by what the old
	// entry names, so a later removal could take away the new ones too.
	unregisterPluginContribution(meta.id)
	registerVendorAdapters(providers)
	const processors = jobs.map((job): [string, JobProcessor] => [job.type, processorFor(job)])
	for (const [type, processor] of processors) registerJobProcessor(type, processor)
	// A plugin with `providers: { acme: { video } }` gives one vendor of type `acme` with the
	// modalities `['video']`. The key's label and whether it is required stay `undefined` unless
	// `providerKeys` has the same type.
	const vendors = Object.entries(providers).map(([type, adapters]) => ({
		type,
		modalities: Object.keys(adapters),
		keyLabel: providerKeys[type]?.keyLabel,
		requiresKey: providerKeys[type]?.required,
	}))
	setPluginVendors(meta.id, { vendors, openSettings: () => pluginSettingsOf(meta.id) })
	// As the old entry was deleted above, a plugin that registers again moves to the end of the
	// map, and its node types then win over those of the same type from other plugins.
	registered.set(meta.id, { ...contribution, processors })
}

/** Removes everything that the plugin has added. Returns `false` if nothing was removed. */
export function unregisterPluginContribution(id: string): boolean {
	const entry = registered.get(id)
	// An unknown id is no error, so a plugin's first registration passes through here without
	// effect.
	if (!entry || entry.meta.builtin) return false
	unregisterVendorAdapters(entry.providers ?? {})
	for (const [type, processor] of entry.processors) unregisterJobProcessor(type, processor)
	removePluginVendors(id)
	return registered.delete(id)
}

export const listPluginPacks = (): PluginMeta[] => [...registered.values()].map(({ meta }) => meta)

/** If several plugins define the same node type, the last one counts. */
export const listPluginNodeTypes = (): PluginNodeDefinition[] => [
	...new Map([...registered.values()].flatMap(({ nodes = [] }) => nodes.map((node) => [node.type, node]))).values(),
]
