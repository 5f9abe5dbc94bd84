/*
 * Takes a template link from the first question to the canvas. The user is asked before the
 * download and again once the size of the template is known. In between, the file must match the
 * hash in the link and have the shape of a macro. A refusal by the user ends this quietly, while
 * everything else that goes wrong is thrown for the caller to report.
 */
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { isInsertableMacro } from '#shared'
import { focusOrCreateMainWindow, mainWindowId } from '../../core/windowManager'
import { withTempDir } from '../../core/withTempDir'
import { pushTo } from '../../ipc/push'
import { downloadToFile } from '../plugins/install/download'
import { confirmDownload, confirmTemplateInsert } from './boxes'
import type { DeepLinkTarget } from './parseDeepLink'

const MAX_TEMPLATE_MB = 20

interface Template {
	id: string
	nodes: unknown[]
	edges: unknown[]
}

/** Downloads a template and adds its nodes to the canvas, if the user agrees. */
export async function openTemplate(target: DeepLinkTarget): Promise<void> {
	focusOrCreateMainWindow()
	const { url, sourceHost, sha256 } = target
	// Comes before the question, so a link without a hash leads to no dialog and no download.
	if (!sha256) {
		throw new Error(
			'TEMPLATE_PIN_MISSING: template deep links require &sha256=<hex> (the site always pins them). Refusing to open.',
		)
	}
	if (!(await confirmDownload(target, 'template'))) return
	const template = await fetchPinnedTemplate(url, sha256)
	const counts = { nodes: template.nodes.length, edges: template.edges.length }
	if (!(await confirmTemplateInsert(template.id || url, counts, sourceHost))) return
	// Looked up only now, because the window may have been closed while the download or a dialog
	// was open.
	const pageId = mainWindowId()
	if (pageId === undefined) throw new Error('The canvas was closed meanwhile')
	pushTo(pageId, 'canvas:insert-template', template)
}

export const fetchPinnedTemplate = (url: string, pin: string): Promise<Template> =>
	withTempDir('template-open-', async (folder) => {
		const file = join(folder, 'template.json')
		await downloadToFile(url, file, MAX_TEMPLATE_MB)
		const text = await readFile(file, 'utf8')
		// The digest is in lower-case digits, as is the pin from `parseTarget`, so comparing the
		// strings is enough. Nothing is parsed before they match.
		const digest = createHash('sha256').update(text).digest('hex')
		if (digest !== pin) {
			throw new Error(
				`TEMPLATE_INTEGRITY_MISMATCH: template bytes do not match the pinned hash (expected ${pin.slice(0, 12)}…, got ${digest.slice(0, 12)}…). Refusing to open.`,
			)
		}
		// JSON may also be a bare `null`, which the `?.` in the next check turns into the same
		// error as missing arrays.
		const template = parseJson(text) as Template | null
		if (!Array.isArray(template?.nodes) || !Array.isArray(template.edges)) {
			throw new Error(
				'TEMPLATE_PARSE_FAILED: template JSON is not a macro (needs nodes[] + edges[]). Refusing to open.',
			)
		}
		if (!isInsertableMacro(template)) {
			throw new Error(
				'TEMPLATE_PARSE_FAILED: template JSON is not a macro (needs id and name, and nodes with tempId and type). Refusing to open.',
			)
		}
		return template
	})

function parseJson(text: string): unknown {
	try {
		return JSON.parse(text)
	} catch {
		throw new Error('TEMPLATE_PARSE_FAILED: template is not valid JSON. Refusing to open.')
	}
}
