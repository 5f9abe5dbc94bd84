import type { DocumentSource } from '../documents/documentSource'
import { extractDocumentText } from '../documents/extractDocumentText'
import { toDraft } from '../scripts/draft'
import { findScripts } from '../scripts/store'
import { planDraft } from './planDraft'
import { GAP } from './scriptTexts'

export interface ForeseenDraft {
	/** The number of scenes in the draft that the user brings. */
	scenes: number
	/** The draft replaces a text of the newest script. Otherwise the fields below mean nothing. */
	isKnown: boolean
	/** The number of scenes that are new, were changed, or could not be read yet. */
	changed: number
	/** The number of scenes that the newest script would lose. */
	gone: number
	/** Not a letter has changed, and no scene has to be read. */
	isSame: boolean
}

/** Tells what a draft would change, without asking a model. */
export async function foreseeDraft({
	projectId,
	...source
}: DocumentSource & { projectId?: string }): Promise<ForeseenDraft | null> {
	const rawText = await textOf(source)
	if (!rawText.trim()) return null
	const brought = toDraft(rawText)
	const { draft, scenes, texts, replaced, gone } = planDraft(brought, await (await findScripts(projectId)).list())
	const changed = scenes.filter(({ before, mustBeRead }) => mustBeRead || before?.from !== 'present').length
	const former = replaced.map((part) => texts[part]!.rawText).join(GAP)
	return {
		scenes: brought.scenes.length,
		isKnown: replaced.length > 0,
		changed,
		gone: gone.length,
		isSame: changed === 0 && former.trim() === draft.rawText.trim(),
	}
}

/** Kept because reading a long document takes seconds, and the page asks again after each change of the script. */
let last: { assetUrl: string; text: Promise<string> } | undefined

async function textOf(source: DocumentSource): Promise<string> {
	const { assetUrl } = source
	if (!assetUrl) return (await extractDocumentText(source)).text
	if (last?.assetUrl !== assetUrl) {
		last = { assetUrl, text: extractDocumentText(source).then(({ text }) => text) }
		last.text.catch(() => {
			last = undefined
		})
	}
	return await last!.text
}
