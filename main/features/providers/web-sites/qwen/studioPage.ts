import { reason } from '#shared'
import type { PageTools } from '../../sessions/pageScript'
import type { SitePage } from '../../sessions/pageTasks'
import { checkChosen } from '../checkChosen'
import { withReferenceFiles } from '../references'
import { type ComposerTools, fail } from '../sendOrder'
import { SiteBusyError } from '../siteOrder'

/** What functions that run in the page of Qwen's studio can use. */
export interface StudioTools extends ComposerTools {
	/** The element's text in one line, including parts that aren't visible. */
	textOf(element: Element | null | undefined): string
	/** The control that shows the chosen values, such as "720P · 9:16 · 15s". A click on it opens all values. */
	paramControl(): HTMLElement | undefined
	/** The values that `paramControl` shows, each as a whole, so that "1" isn't found in "1K". */
	controlValues(): string[]
	/** The references that go along with the order. First and last frames are in a `frameSlot`. */
	refChips(): Element[]
	/** The place for the first or the last frame. */
	frameSlot(name: string): Element | undefined
	loadedRefs(): number
	/**
	 * Scrolls to the top, where the newest results are. If the page stayed further down, it would load older results,
	 * which would count as new.
	 */
	showNewest(): void
}

export const studioTools = (base: PageTools): StudioTools => {
	const textOf = (element: Element | null | undefined) => base.norm(element?.textContent)
	const isControl = (element: Element) => textOf(element).length <= 40 && textOf(element).includes('·')
	const paramControl = () => {
		const buttons = [...document.querySelectorAll<HTMLElement>('button, [role="button"]')]
		const others = [...document.querySelectorAll<HTMLElement>('span, div, p')]
		return buttons.find(isControl) ?? others.findLast((element) => element.children.length <= 2 && isControl(element))
	}
	const refChips = () => [...document.querySelectorAll('[class*="refItemCard"], [class*="imageSlotWrapper"]')]
	const frameSlot = (name: string) => [...document.querySelectorAll('div')].find((slot) => textOf(slot) === name)
	return {
		...base,
		textOf,
		composer: () => {
			const editors = [...document.querySelectorAll<HTMLElement>('textarea, [contenteditable="true"]')]
			return editors.find((editor) => editor.offsetWidth > 0) ?? editors.at(-1)
		},
		newestEntry: () => String(document.querySelectorAll('[class*="historyItem"]').length),
		lastWords: () => base.saidHere().slice(-400),
		paramControl,
		controlValues: () =>
			textOf(paramControl())
				.split('·')
				.map((value) => value.trim())
				.filter(Boolean),
		refChips,
		frameSlot,
		loadedRefs: () =>
			refChips().length + ['首帧', '尾帧'].filter((name) => frameSlot(name)?.querySelector('img')).length,
		showNewest: () => {
			for (const element of document.querySelectorAll('*')) {
				if (element.scrollTop > 0 && /auto|scroll/.test(getComputedStyle(element).overflowY)) element.scrollTop = 0
			}
			for (const picture of document.images) picture.loading = 'eager'
			for (const player of document.querySelectorAll('video')) player.preload = 'auto'
		},
	}
}

export type StudioPage = SitePage<StudioTools>

export const studioUrl = (host: string, tab: 'image' | 'video'): string =>
	`${host}/r/ai-studio-pc/main/gen?c_et_from=qwen_pc_capsule&fp_from=qwen_pc_capsule&tab=${tab}`

/**
 * Chooses the model `label`. `labels` are the names of all models in the tab. The control for the model shows one of
 * these names, by which it is found.
 */
export async function selectStudioModel(page: StudioPage, labels: readonly string[], label: string): Promise<void> {
	const chosen = await page.run(
		({ choose, isDecorated, textOf }, labels, label) => {
			const isLabel = (element: Element) => labels.includes(textOf(element))
			const isPlain = (element: Element) =>
				isLabel(element) && (element.children.length <= 2 || element.matches('[aria-haspopup="menu"]'))
			// The list of earlier results names models too.
			const isOfHistory = (element: Element) =>
				element.closest('[class*="historyItem"], [class*="virtualWaterfall"]') !== null
			const findControl = () => {
				const menus = [...document.querySelectorAll('[role="button"][aria-haspopup="menu"]')]
				const inMenus = menus.flatMap((menu) => [menu, ...menu.querySelectorAll('span, div, p')])
				const buttons = [...document.querySelectorAll('button, [role="button"]')]
				const others = [...document.querySelectorAll('span, div, p')]
				return (
					inMenus.find(isPlain) ??
					buttons.find(isLabel) ??
					others.findLast((element) => isPlain(element) && !isOfHistory(element))
				)
			}
			const findOption = () => {
				const control = findControl()
				const leaves = [...document.querySelectorAll(':not(:has(*))')].filter(
					(leaf) => !isOfHistory(leaf) && !control?.contains(leaf),
				)
				// "Wan 3.0新" is the model "Wan 3.0" with a label for new models. "Wan 3.0 Pro" is another model.
				const isMarked = (text: string) => text.length <= label.length + 3 && isDecorated(text, label)
				return leaves.findLast((leaf) => textOf(leaf) === label) ?? leaves.findLast((leaf) => isMarked(textOf(leaf)))
			}
			return choose(label, { control: findControl, option: findOption, shows: () => [textOf(findControl())] })
		},
		labels,
		label,
	)
	if (!checkChosen(chosen, 'Qwen studio', 'model', label))
		throw new Error("Qwen studio's model control was not available in the panel")
}

/** Picks a value in one of the sections that the parameter control opens. */
export async function selectStudioParam(
	page: StudioPage,
	sections: readonly string[],
	section: string,
	option: string,
): Promise<void> {
	await page.until(15_000, ({ paramControl }) => paramControl())
	const chosen = await page.run(
		async ({ choose, click, sleep, isDecorated, textOf, paramControl, controlValues }, sections, section, option) => {
			const isHeading = (element: Element, label: string) =>
				textOf(element).startsWith(label) && textOf(element).length <= label.length + 6
			/** The elements between this section's heading and the next one. Empty while the control is closed. */
			const findScope = () => {
				const elements = [...document.querySelectorAll('*')]
				const start = elements.findIndex((element) => isHeading(element, section))
				if (start < 0) return []
				const after = elements.slice(start + 1)
				const end = after.findIndex(
					(leaf) =>
						leaf.children.length === 0 &&
						textOf(leaf) !== section &&
						sections.some((other) => other !== section && isHeading(leaf, other)),
				)
				return end < 0 ? after : after.slice(0, end)
			}
			const findOption = () => {
				const leaves = findScope().filter((element) => element.children.length === 0)
				return (
					leaves.findLast((leaf) => textOf(leaf) === option) ??
					leaves.findLast((leaf) => isDecorated(textOf(leaf), option))
				)
			}
			const checkedRadios = () =>
				[...document.querySelectorAll('input[type="radio"]:checked')].map((radio) =>
					textOf(radio.closest('label') ?? radio.parentElement?.parentElement ?? radio.parentElement),
				)
			// An open popover would cover what is pressed next.
			const close = async () => {
				const control = paramControl()
				if (!control || findScope().length === 0) return
				click(control)
				await sleep(300)
			}
			await close()
			const chosen = await choose(option, {
				control: paramControl,
				option: findOption,
				shows: () => [...controlValues(), ...checkedRadios()],
			})
			await close()
			return chosen
		},
		sections,
		section,
		option,
	)
	if (!checkChosen(chosen, 'Qwen studio', section, option))
		await fail(page, `Qwen studio's ${section} control was not found`)
}

export async function pressGenerate(page: StudioPage): Promise<void> {
	const isPressed = await page.run(({ click, textOf }) => {
		const control = [...document.querySelectorAll('*')].findLast((element) => textOf(element) === '立即生成')
		if (control) click(control)
		return control !== undefined
	})
	if (!isPressed) await fail(page, "Qwen studio's 立即生成 button was not found")
}

/** Removes pictures that an earlier order has left, because they would be sent along. */
export async function removeStudioReferences(page: StudioPage): Promise<void> {
	const left = await page.run(async ({ click, sleep, refChips, frameSlot, loadedRefs }) => {
		const findRemover = () => {
			const frames = ['首帧', '尾帧'].map(frameSlot).filter((slot) => slot?.querySelector('img'))
			return [...refChips(), ...frames].flatMap((holder) => [
				...(holder?.querySelectorAll('button[aria-label="删除"]') ?? []),
			])[0]
		}
		for (let presses = 0; presses < 24; presses++) {
			const remover = findRemover()
			if (!remover) break
			click(remover)
			await sleep(350)
		}
		return loadedRefs()
	})
	if (left > 0) await fail(page, `Qwen studio kept ${left} reference(s) after they were removed`)
}

export async function uploadStudioReferences(page: StudioPage, paths: string[]): Promise<void> {
	if (paths.length === 0) return
	const before = await page.run(({ loadedRefs }) => loadedRefs())
	await page
		.setFiles(`document.querySelector('input[type="file"][multiple]')`, paths)
		.catch(() => fail(page, "Qwen studio's reference upload input was not found"))
	const wanted = before + paths.length
	if (await page.until(60_000, ({ loadedRefs }, wanted) => loadedRefs() >= wanted, wanted)) return
	const taken = (await page.run(({ loadedRefs }) => loadedRefs())) - before
	if (taken <= 0) await fail(page, `Qwen studio never accepted the ${paths.length} reference image(s)`)
	await fail(
		page,
		`Qwen studio took only ${taken} of ${paths.length} reference image(s) — the current model's limit is ${taken}, and the rest are dropped silently`,
	)
}

/** Is the studio making something? It makes one order at a time, and goes on with one that was cancelled in the app. */
export const isMaking = (page: StudioPage): Promise<boolean> =>
	page.run(({ seen }) => seen(document.body).includes('正在生成'))

/** Throws if the studio is still making another order. */
export async function refuseWhileMaking(page: StudioPage): Promise<void> {
	if (await isMaking(page)) throw new SiteBusyError()
}

/** Writes the pictures to files that are named "reference-1.png", "reference-2.png" and so on. */
export const withQwenReferences = <Result>(
	images: readonly Uint8Array[],
	order: (paths: string[]) => Promise<Result>,
) =>
	withReferenceFiles(images, { name: (index) => `reference-${index + 1}`, refusal: reason('qwenReferenceType') }, order)
