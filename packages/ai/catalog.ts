import { AI_TASKS, type AiTask, CAPABILITY_BY_TASK } from '#shared'
import type { AdapterKind, VendorAdapters } from './contract'
import { givenFor } from './offers'
import { recordOf, VENDOR_RECORDS } from './vendors'

/** The `index.ts` of each folder. That of a vendor exports the vendor's adapters under the name of the vendor type. */
const FOLDERS = import.meta.glob<Record<string, VendorAdapters>>('./*/index.ts', { eager: true })

function adaptersBeside(type: string): VendorAdapters {
	const adapters = FOLDERS[`./${type}/index.ts`]?.[type]
	if (!adapters) throw new Error(`packages/ai/${type}/index.ts has to export the adapters of ${type} as "${type}"`)
	return adapters
}

/** The adapters of each vendor type. Messages list the vendors in this order. Others are added at run time. */
export const ADAPTER_CATALOG = new Map(Object.keys(VENDOR_RECORDS).map((type) => [type, adaptersBeside(type)]))

export const hasVendor = (type: string): boolean => ADAPTER_CATALOG.has(type)
export const visionVendors = (): string[] =>
	[...ADAPTER_CATALOG].filter(([, adapters]) => adapters.readsMedia).map(([type]) => type)
export const vendorsForKind = (kind: AdapterKind): string[] =>
	[...ADAPTER_CATALOG].filter(([, adapters]) => adapters[kind]).map(([type]) => type)

const KIND_BY_TASK: Record<AiTask, AdapterKind> = {
	text: 'text',
	'text-to-image': 'image',
	'image-to-image': 'image',
	'text-to-video': 'video',
	'image-to-video': 'video',
	'first-last-to-video': 'video',
	'text-to-3d': 'threed',
	'image-to-3d': 'threed',
	'text-to-speech': 'audio',
	'text-to-music': 'music',
	lipsync: 'lipsync',
}

/** The tasks that the vendor can do. */
export const tasksOf = (type: string): AiTask[] =>
	AI_TASKS.filter((task) => ADAPTER_CATALOG.get(type)?.[KIND_BY_TASK[task]] && hasModelFor(type, task))

/**
 * Whether a model of the vendor takes what the task needs. Some vendors make films, but none with a last frame. `true`
 * if nothing is known about the models.
 */
function hasModelFor(type: string, task: AiTask): boolean {
	const offers = recordOf(type).models.flatMap(({ caps, offer }) =>
		offer && caps.includes(CAPABILITY_BY_TASK[task]) ? [offer] : [],
	)
	return offers.length === 0 || offers.some(({ takes }) => takes.includes(givenFor(task)))
}

export const tasksByVendor = (): Record<string, AiTask[]> =>
	Object.fromEntries([...ADAPTER_CATALOG.keys()].map((type) => [type, tasksOf(type)]))

const builtinAdapters = new Map(ADAPTER_CATALOG)

/** Whether the vendor's adapter is the one from its folder here, which plugins can replace. */
export const isOwnAdapter = (type: string, kind: AdapterKind): boolean =>
	ADAPTER_CATALOG.get(type)?.[kind] === builtinAdapters.get(type)?.[kind]

type Contribution = Record<string, VendorAdapters>

/** Adds the adapters of a plugin or a web site. They replace the vendor's adapters of the same kind. */
export function registerVendorAdapters(contribution: Contribution): void {
	for (const [type, adapters] of Object.entries(contribution)) {
		ADAPTER_CATALOG.set(type, { ...ADAPTER_CATALOG.get(type), ...adapters })
	}
}

/** Removes a plugin's adapters and restores the built-in ones. Adapters that have replaced the plugin's stay. */
export function unregisterVendorAdapters(contribution: Contribution): void {
	for (const [type, contributed] of Object.entries(contribution)) {
		const adapters = ADAPTER_CATALOG.get(type)
		if (!adapters) continue
		const others = Object.entries(adapters).filter(([kind, factory]) => contributed[kind as AdapterKind] !== factory)
		const left = Object.entries({ ...builtinAdapters.get(type), ...Object.fromEntries(others) })
		if (left.length > 0) ADAPTER_CATALOG.set(type, Object.fromEntries(left))
		else ADAPTER_CATALOG.delete(type)
	}
}
