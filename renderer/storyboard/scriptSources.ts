import type { CanvasNode } from '#shared'
import { translateStored } from '../core/locale'
import { documentOf, nodeText } from '../nodes/text/nodeText'
import { extractMarkdownImages, replaceMarkdownImages, type TextImage } from './markdownImages'

export const TEXT_NODE_TYPES: readonly string[] = ['note', 'prompt']

export interface ScriptSources {
	docs: { fileId: string; assetUrl: string; fileName?: string }[]
	/** The texts, with a note in place of each picture. */
	texts: string[]
	/** The pictures of all texts, each once. */
	images: TextImage[]
}

/** The documents and texts among the nodes that are wired into a script node. */
export function collectScriptSources(wired: readonly CanvasNode[]): ScriptSources {
	const sources: ScriptSources = { docs: [], texts: [], images: [] }
	for (const node of wired) {
		if (!TEXT_NODE_TYPES.includes(node.type)) continue
		const document = documentOf(node)
		const text = nodeText(node)
		if (document) sources.docs.push(document)
		else if (text.trim()) {
			const known = new Set(sources.images.map(({ url }) => url))
			const found = new Map(extractMarkdownImages(text).map((image) => [image.url, image]))
			sources.images.push(...[...found.values()].filter(({ url }) => !known.has(url)))
			sources.texts.push(replaceMarkdownImages(text))
		}
	}
	return sources
}

export interface ParsePlan {
	/** `null` if there is nothing to parse. */
	payload: { rawText: string } | { assetUrl: string } | null
	/** The name of the source that is parsed, in the current language. */
	willParse: string | null
	/** The names of the sources that are not parsed. */
	ignored: string[]
	images: TextImage[]
}

/** One source is parsed: what is typed, else the first document, else the texts. */
export function buildParsePayload(typed: string, { docs, texts, images }: ScriptSources): ParsePlan {
	const [doc] = docs
	const wired = texts.join('\n\n').trim()
	const others = docs.length - 1
	const ignored = [
		typed && doc && translateStored('scriptNode.source.wiredDoc'),
		(typed || doc) && wired && translateStored('scriptNode.source.wiredText'),
		others > 0 && translateStored('scriptNode.source.remainingDocs', { n: others }),
	].filter((name) => typeof name === 'string' && name !== '') as string[]

	const plan = { ignored, images }
	if (typed) return { ...plan, payload: { rawText: typed }, willParse: translateStored('scriptNode.source.typed') }
	if (doc) {
		const name = doc.fileName ?? translateStored('scriptNode.source.untitled')
		return {
			...plan,
			payload: { assetUrl: doc.assetUrl },
			willParse: translateStored('scriptNode.source.doc', { name }),
		}
	}
	if (wired) return { ...plan, payload: { rawText: wired }, willParse: translateStored('scriptNode.source.wiredText') }
	return { ...plan, payload: null, willParse: null }
}
