import { AI_TASKS, type AiTask, CAPABILITY_BY_TASK } from '#shared'
import type { AdapterKind, VendorAdapters } from './contract'
import { givenFor } from './offers'
import { recordOf, VENDOR_RECORDS } from './vendors'

/** What lies beside each vendor's record: its adapters, under the name of its type. */
const FOLDERS = import.meta.glob<Record<string, VendorAdapters>>('./*/index.ts', { eager: true })

function adaptersBeside(type: string): VendorAdapters {
	const adapters = FOLDERS[`./${type}/index.ts`]?.[type]
	if (!adapters) throw new Error(`packages/ai/${type}/index.ts has to export the adapters of ${type} as "${type}"`)
	return adapters
}

/** Every vendor that can be spoken to, by its type; messages list them in this order. Plugins add theirs at run time. */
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

/** What a vendor can be asked for. */
export const tasksOf = (type: string): AiTask[] =>
	AI_TASKS.filter((task) => ADAPTER_CATALOG.get(type)?.[KIND_BY_TASK[task]] && hasModelFor(type, task))

/** Some vendors make films of words, but not from one picture to another. */
function hasModelFor(type: string, task: AiTask): boolean {
	const offers = recordOf(type).models.flatMap(({ caps, offer }) =>
		offer && caps.includes(CAPABILITY_BY_TASK[task]) ? [offer] : [],
	)
	return offers.length === 0 || offers.some(({ takes }) => takes.includes(givenFor(task)))
}

export const tasksByVendor = (): Record<string, AiTask[]> =>
	Object.fromEntries([...ADAPTER_CATALOG.keys()].map((type) => [type, tasksOf(type)]))

const builtinAdapters = new Map(ADAPTER_CATALOG)

/** Whether it is the vendor's own, and none that a plugin has put in its place. */
export const isOwnAdapter = (type: string, kind: AdapterKind): boolean =>
	ADAPTER_CATALOG.get(type)?.[kind] === builtinAdapters.get(type)?.[kind]

type Contribution = Record<string, VendorAdapters>

/** A contributed factory takes the place of the vendor's own. */
export function registerVendorAdapters(contribution: Contribution): void {
	for (const [type, adapters] of Object.entries(contribution)) {
		ADAPTER_CATALOG.set(type, { ...ADAPTER_CATALOG.get(type), ...adapters })
	}
}

/** Takes back what was contributed, but nothing that somebody else has replaced since. A vendor's own adapters return. */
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
