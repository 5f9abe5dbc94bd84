import { definedOnly, type PublishTag, parseCssColor, relativeLuminance } from '#shared'
import { changePublishStore, type PublishStore, type PublishTagMap, type PublishTagMeta } from './accounts'

const TAG_PALETTE = [
	'#b60205',
	'#d93f0b',
	'#fbca04',
	'#0e8a16',
	'#006b75',
	'#1d76db',
	'#0052cc',
	'#5319e7',
	'#e99695',
	'#f9d0c4',
	'#c2e0c6',
	'#bfdadc',
	'#c5def5',
	'#bfd4f2',
	'#d4c5f9',
] as const

export const TAG_DESCRIPTION_MAX = 100

/** FNV-1a over the name's characters, not over its bytes. */
function tagHash(name: string): number {
	let hash = 2_166_136_261
	for (const character of name) hash = Math.imul(hash ^ character.codePointAt(0)!, 16_777_619)
	return hash >>> 0
}

export const autoTagColor = (name: string): string => TAG_PALETTE[tagHash(name) % TAG_PALETTE.length]!

/** Black or white, whichever can be read better on the colour. */
export function tagTextColor(color: string): string {
	const rgb = parseCssColor(color)
	return rgb && relativeLuminance(rgb) > 0.179 ? '#000000' : '#ffffff'
}

/** The tags of all accounts, in the order of the accounts. */
export function listPublishTags({ accounts, tags }: PublishStore): PublishTag[] {
	const names = [...new Set(accounts.flatMap((account) => account.tags))]
	return names.map((name) => {
		const { color: chosen, description }: PublishTagMeta = Object.hasOwn(tags, name) ? tags[name]! : {}
		const color = chosen ?? autoTagColor(name)
		const look = { name, color, onColor: tagTextColor(color), auto: chosen === undefined }
		return definedOnly({ ...look, description: description?.trim() || undefined })
	})
}

/** Changes a tag's colour or description, and returns those of all tags. Empty values are removed. */
async function patchTagMeta(name: string, patch: PublishTagMeta): Promise<PublishTagMap> {
	const changed = await changePublishStore((store) => {
		const meta = Object.entries({ ...store.tags[name], ...patch }).filter(([, value]) => value)
		// Built by `Object.fromEntries`, because a tag may be called "__proto__".
		const tags = Object.fromEntries([...Object.entries(store.tags), [name, Object.fromEntries(meta)]])
		if (meta.length === 0) delete tags[name]
		return { ...store, tags }
	})
	return changed!.tags
}

export const setTagColor = (name: string, color: string): Promise<PublishTagMap> => patchTagMeta(name, { color })

export const clearTagColor = (name: string): Promise<PublishTagMap> => patchTagMeta(name, { color: undefined })

export const setTagDescription = (name: string, description: string): Promise<PublishTagMap> =>
	patchTagMeta(name, { description: description.trim() })
