import { reason } from '#shared'
import type { PageTools } from '../../sessions/pageScript'
import type { SitePage } from '../../sessions/pageTasks'
import { checkChosen } from '../checkChosen'
import { sniffImageType, startsWith } from '../media'
import { withReferenceFiles } from '../references'
import { type ComposerTools, fail } from '../sendOrder'

/** What functions that run in Yuanbao's page can use. */
interface YuanbaoTools extends ComposerTools {
	/** A control whose text contains one of the labels. The site adds other text to them. */
	control(labels: readonly string[]): HTMLElement | undefined
	/** The innermost elements whose whole text is the label. */
	labelled(label: string): Element[]
	/** The buttons that remove the files attached to what is being written. */
	removers(): Element[]
}

export const yuanbaoTools = (base: PageTools): YuanbaoTools => {
	const { norm, seen } = base
	return {
		...base,
		composer: () => {
			const editors = [...document.querySelectorAll<HTMLElement>('[contenteditable="true"]')]
			return editors.find((editor) => editor.offsetWidth > 0) ?? editors.at(-1)
		},
		newestEntry: () => location.pathname,
		lastWords: () => base.saidHere().slice(-400),
		control: (labels) => {
			const isIt = (element: HTMLElement) => {
				const text = seen(element) || norm(element.textContent)
				return text.length <= 40 && labels.some((label) => text.includes(label))
			}
			const buttons = [...document.querySelectorAll<HTMLElement>('button, [role="button"]')]
			const others = [...document.querySelectorAll<HTMLElement>('span, div, p')]
			return buttons.find(isIt) ?? others.findLast((element) => element.children.length <= 2 && isIt(element))
		},
		labelled: (label) =>
			[...document.querySelectorAll(':not(:has(*))')].filter((leaf) => norm(leaf.textContent) === label),
		removers: () => [...document.querySelectorAll('[data-input-resource-area] [aria-label="删除文件"]')],
	}
}

export type YuanbaoPage = SitePage<YuanbaoTools>

/** Opens one of the site's tools. Returns `true` once the tool's own control is shown. */
export async function openYuanbaoTool(page: YuanbaoPage, tool: string, control: string): Promise<boolean> {
	for (let attempt = 0; attempt < 3; attempt++) {
		const isPressed = await page.run(async ({ click, sleep, labelled }, tool) => {
			const inSight = labelled(tool)
			const more = labelled('更多').at(-1)
			if (inSight.length === 0) {
				if (!more) return false
				click(more)
				await sleep(800)
			}
			const found = labelled(tool).at(-1)
			if (found) click(found)
			return found !== undefined
		}, tool)
		if (isPressed && (await page.until(15_000, ({ control }, name) => control([name]), control))) return true
		await page.run(({ click, labelled }) => {
			const newChat = labelled('新建对话').at(-1)
			if (newChat) click(newChat)
		})
		await page.until(10_000, ({ composer }) => composer())
	}
	return false
}

/** Chooses an aspect ratio. Returns `false` if there is no such control. */
export async function selectRatio(page: YuanbaoPage, ratios: readonly string[], ratio: string): Promise<boolean> {
	const chosen = await page.run(
		({ choose, isDecorated, norm, control }, labels, ratio) => {
			const textOf = (element: Element | undefined) => norm(element?.textContent)
			return choose(ratio, {
				control: () => control(labels),
				option: () => {
					const elements = [...document.querySelectorAll('*')]
					return (
						elements.findLast((element) => textOf(element) === ratio) ??
						elements.findLast((element) => isDecorated(textOf(element), ratio))
					)
				},
				shows: () => textOf(control(labels)).match(/[\d:]+/g) ?? [],
			})
		},
		// The control shows the chosen ratio, so it is found by any of these labels.
		['比例', ...ratios],
		ratio,
	)
	return checkChosen(chosen, 'Yuanbao', '比例', ratio)
}

/** Removes files that an earlier order has left, because they would be sent along. */
export async function dropAttachments(page: YuanbaoPage): Promise<void> {
	await page.run(async ({ click, sleep, removers }) => {
		for (const remover of removers()) {
			click(remover)
			await sleep(250)
		}
	})
	if (!(await page.until(15_000, ({ removers }) => removers().length === 0)))
		await fail(page, "Yuanbao would not drop the composer's existing attachments")
}

const sniffReference = (bytes: Uint8Array): string | undefined =>
	sniffImageType(bytes) ?? (startsWith(bytes, 'BM') ? 'image/bmp' : startsWith(bytes, 'GIF8') ? 'image/gif' : undefined)

export const withYuanbaoReferences = <Result>(
	images: readonly Uint8Array[],
	order: (paths: string[]) => Promise<Result>,
) =>
	withReferenceFiles(
		images,
		{ name: () => 'reference', sniff: sniffReference, refusal: reason('yuanbaoReferenceType') },
		order,
	)

/**
 * Attaches the pictures. The site creates its file input only for an upload, and clicks it, which would open the
 * system's file dialog. So `click` is replaced meanwhile.
 */
export async function attachYuanbaoReferences(page: YuanbaoPage, paths: string[]): Promise<void> {
	if (paths.length === 0) return
	const before = await page.run(({ removers }) => removers().length)
	const outcome = await page.run(async ({ click, sleep, norm }) => {
		const open = HTMLInputElement.prototype.click
		let input: HTMLInputElement | undefined
		HTMLInputElement.prototype.click = function (this: HTMLInputElement) {
			if (this.type === 'file') input = this
			else open.call(this)
		}
		try {
			const add = document.querySelector('[data-new-input-control="add-tools-trigger"]')
			if (!add) return 'no-trigger'
			const findUpload = () =>
				[...document.querySelectorAll('button[role="menuitem"]')].find((item) =>
					norm(item.textContent).startsWith('上传图片'),
				)
			click(add)
			for (let look = 0; look < 20 && !input && !findUpload(); look++) await sleep(150)
			const upload = findUpload()
			if (!input && upload) click(upload)
			for (let look = 0; look < 20 && !input; look++) await sleep(150)
			input ??= [...document.querySelectorAll<HTMLInputElement>('input[type="file"]')].at(-1)
			if (!input) return 'no-input'
			Object.assign(globalThis, { referenceInput: input })
			return 'ready'
		} finally {
			HTMLInputElement.prototype.click = open
		}
	})
	if (outcome === 'no-trigger')
		await fail(page, "Yuanbao could not attach a reference image — the composer's 添加 button was not there")
	if (outcome === 'no-input')
		await fail(page, 'Yuanbao could not attach a reference image — the upload picker never appeared')
	await page.setFiles('globalThis.referenceInput', paths)
	const wanted = before + paths.length
	if (!(await page.until(120_000, ({ removers }, wanted) => removers().length >= wanted, wanted)))
		await fail(page, 'Yuanbao did not accept the reference image')
}

/** Presses the Enter key, which sends what is written. */
export const pressEnter = async (page: YuanbaoPage): Promise<void> => {
	const isThere = await page.run(({ composer }) => {
		const editor = composer()
		editor?.focus()
		const enter = {
			key: 'Enter',
			code: 'Enter',
			keyCode: 13,
			which: 13,
			bubbles: true,
			cancelable: true,
			composed: true,
		}
		for (const type of ['keydown', 'keypress', 'keyup']) editor?.dispatchEvent(new KeyboardEvent(type, enter))
		return editor !== undefined
	})
	if (!isThere) throw new Error('Yuanbao composer vanished before the prompt could be sent')
}
