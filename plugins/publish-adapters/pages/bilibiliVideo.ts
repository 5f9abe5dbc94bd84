/*
 * Fills in Bilibili's upload form from inside the page and sends it. The entry function loads the
 * film, hands it to the page's own component and waits for the upload, then writes title, text,
 * tags and cover before `publish` presses the button. Problems with the film, the title, the text
 * or a recommended cover end the run through `fail`, while tags or a given cover that throw only
 * leave a warning. The fixed pauses let the page react between steps, because `find` and
 * `findByText` look only once.
 */
import type { PublishMedia } from '../../../packages/shared/publishing/publishing'
import {
	type AskToPublish,
	fail,
	fillField,
	fillTitle,
	find,
	findByText,
	findSoon,
	giveFiles,
	loadPicture,
	loadVideo,
	type PageText,
	pause,
	publish,
	textOf,
	until,
	uploadLimitMs,
} from './steps'

const TITLE = 'input[maxlength="80"][type="text"]'
const EDITOR = 'div.ql-editor[contenteditable="true"]'
const BUTTON = 'span.submit-add'
const COVER_AREA = 'div.cover-main-img > div.img, div.cover-main'
const MOST_TAGS = 10
const SUGGESTED_TAGS = 3

interface Payload {
	data: PageText & { video?: PublishMedia; cover?: PublishMedia; autoCover?: boolean }
}

/** The element where users add a film. The site's framework stores the element's component in `__vue__`. */
type VideoEntrance = HTMLElement & { __vue__?: { handleChange?(files: File[]): unknown } }

export default async function publishBilibiliVideo({ data }: Payload, ask: AskToPublish): Promise<void> {
	const { title = '', content = '', tags = [], cover, autoCover = true } = data
	if (!data.video) fail('noVideo')
	// The result is ignored: a missing input costs ten seconds here but doesn't end the run.
	await findSoon('input[type="file"]')
	await pause(1_000)
	const video = nameAfter(title, await loadVideo(data.video))
	await giveVideo(video)
	const isUploaded = () => findByText('span', (text) => text.includes('上传完成'))
	// The limit grows with the film: 500 MB allows 600,000 + 500 × 2,000 = 1,600,000 ms, about 27
	// minutes. The page is searched once a second.
	if (!(await until(isUploaded, uploadLimitMs(video), 1_000))) fail('videoUploadTimedOut')

	const titleField = await findSoon<HTMLInputElement>(TITLE)
	// A missing field matters only if there is a title to write.
	if (title) fillTitle(titleField ?? fail('noTitleField'), title)
	const editor = await findSoon(EDITOR)
	// Runs for empty content too, which replaces whatever the editor held with one empty
	// paragraph.
	if (editor) writeLines(editor, content)
	else if (content) fail('noContentField')
	markAsSelfMade()
	await pause(3_000)
	await chooseTags(tags).catch((error) => console.warn('Bilibili 标签处理失败，继续发布流程:', error))
	// `addCover` also returns quietly when it can't find its way, and the film is then published
	// without the given cover. Without a given cover, a recommended one is required, unless
	// `autoCover` is false, which ends the run.
	if (cover) await addCover(cover).catch((error) => console.warn('Bilibili 封面上传失败，继续发布流程:', error))
	else if (!autoCover) fail('noCover')
	else if (!(await pickCover())) fail('noRecommendedCover')
	await pause(5_000)

	// Shared by `meanwhile` and `stays`. It is set before the wait, so the declaration is tried at
	// most once although `publish` calls `meanwhile` repeatedly, and it then changes the reason
	// given if the form stays.
	let isDeclared = false
	await publish({
		text: data,
		title: TITLE,
		editor: EDITOR,
		button: BUTTON,
		findButton: () => find(BUTTON),
		ask,
		meanwhile: async () => {
			if (isDeclared || !find('div.bcc-select-list-wrap')) return
			isDeclared = true
			await declareNothing()
		},
		stays: () => (isDeclared ? 'declarationStays' : 'publishFormStays'),
	})
}

/** Names the file after the title, because the site takes the film's title from the file's name. */
function nameAfter(title: string, video: File): File {
	// The title "Trip" and the file "clip.final.mp4" give "Trip.mp4". Without a title the file
	// keeps its name.
	const extension = video.name.split('.').at(-1) || 'mp4'
	return new File([video], title ? `${title}.${extension}` : video.name, { type: video.type })
}

async function giveVideo(video: File): Promise<void> {
	const entrance = await findSoon<VideoEntrance>('.video-entrance')
	// The assertions rely on the catch: a missing entrance, component or handler throws a
	// TypeError, which ends in the same reason as a handler that fails.
	try {
		await entrance!.__vue__!.handleChange!([video])
	} catch {
		fail('videoNotTaken')
	}
}

/** Writes each line as a paragraph. Markup in the text appears as plain text. */
function writeLines(editor: HTMLElement, text: string): void {
	// The text "a\n\nb" becomes three paragraphs. The middle one gets a line break element,
	// because an empty paragraph would collapse.
	const paragraphs = text.split('\n').map((line) => {
		const paragraph = document.createElement('p')
		paragraph.append(line || document.createElement('br'))
		return paragraph
	})
	editor.replaceChildren(...paragraphs)
	editor.dispatchEvent(new Event('input', { bubbles: true }))
}

function markAsSelfMade(): void {
	// Clicks only an unchecked box, since a click on a checked one would clear it. Without a
	// checkbox, the radio label is used.
	const box = find<HTMLInputElement>("div.original-input-wrp input[type='checkbox']")
	if (!box) findByText('span.check-radio-v2-name', (text) => text.includes('自制'))?.click()
	else if (!box.checked) box.click()
}

async function chooseTags(tags: string[]): Promise<void> {
	// Removes the tags that the page has already set. The list from `querySelectorAll` is static,
	// so tags that vanish during the loop don't cause others to be skipped.
	for (const shown of document.querySelectorAll('div.tag-pre-wrp > div.label-item-v2-container')) {
		const close = shown.querySelector<HTMLElement>('.label-item-v2-close')
		if (!close) continue
		close.click()
		await pause(400)
	}
	// Suggestions are used only if the post brings no tags of its own.
	const suggested = tags.length > 0 ? [] : [...document.querySelectorAll<HTMLElement>('.hot-tag-item')]
	for (const tag of suggested.slice(0, SUGGESTED_TAGS)) {
		tag.click()
		await pause(1_000)
	}
	const field = find<HTMLInputElement>('input[placeholder="按回车键Enter创建标签"]')
	if (!field) return
	// Each tag is entered with its own Enter key and a pause. Tags after the tenth are dropped
	// without a message.
	for (const tag of tags.slice(0, MOST_TAGS)) {
		fillField(field, tag)
		const enter = { key: 'Enter', code: 'Enter', keyCode: 13, which: 13, bubbles: true, cancelable: true }
		field.dispatchEvent(new KeyboardEvent('keydown', enter))
		await pause(1_000)
	}
}

/** Opens the choice of covers; false when there is none. */
async function openCovers(directPauseMs: number): Promise<boolean> {
	await findSoon(COVER_AREA)
	const direct = find('div.cover-main-img > div.img')
	// The last label must match exactly, while the first two may be part of a longer text.
	const isEntry = (text: string) => text.includes('更换封面') || text.includes('封面设置') || text === '添加封面'
	const entry = direct ?? findByText('div.cover-main span', isEntry)
	entry?.click()
	// The caller's pause applies only to the direct entry; the one found by its text gets 1.5
	// seconds.
	await pause(direct ? directPauseMs : 1_500)
	return Boolean(entry)
}

/**
 * Elements with children are passed over, because a wrapper has the same text as the label inside
 * it and would be found first.
 */
const findLeaf = (label: string): HTMLElement | undefined =>
	[...document.querySelectorAll<HTMLElement>('body *')].find(
		(element) => element.childElementCount === 0 && textOf(element) === label,
	)

async function addCover(cover: PublishMedia): Promise<void> {
	const picture = await loadPicture(cover)
	if (!picture.type.includes('image/')) return
	if (!(await openCovers(1_000))) return
	const upload = findLeaf('上传封面')
	if (!upload) return
	upload.click()
	await pause(1_500)
	const inputs = document.querySelectorAll<HTMLInputElement>("input[type='file']")
	// The page may hold several file inputs, so the first that accepts pictures is taken.
	const input = [...inputs].find(({ accept }) => accept.includes('image/'))
	if (!input) return
	giveFiles(input, [picture])
	await pause(3_000)
	const isDone = (text: string) => text === '完成'
	const done = findByText('div.cover-select-footer-pick button', isDone) ?? findByText('div.submit', isDone)
	done?.click()
}

/** Takes the first picture that the site recommends. */
async function pickCover(): Promise<boolean> {
	if (!(await openCovers(1_500))) return false
	// Looks every three seconds for up to two minutes. Unlike in `addCover`, a step that fails
	// here returns false, and the caller ends the run.
	const recommended = await until(() => find('div.img-item-box.img-item-cover'), 120_000, 3_000)
	if (!recommended) return false
	recommended.click()
	await pause(1_000)
	const leaf = findLeaf('完成')
	if (!leaf) return false
	buttonAround(leaf).click()
	await pause(1_500)
	return true
}

/**
 * Climbs at most four levels from the label to an element that is a button or has "button" or
 * "submit" in its class. If there is none, the label itself is clicked.
 */
function buttonAround(leaf: HTMLElement): HTMLElement {
	let element = leaf.parentElement
	for (let level = 0; element && level < 4; level++, element = element.parentElement)
		if (element.tagName === 'BUTTON' || /button|submit/i.test(element.className)) return element
	return leaf
}

/** Declares that the film needs no label. The site may ask for this before it takes the post. */
async function declareNothing(): Promise<void> {
	const openChoice = find('div.bcc-select-input-wrap')
	// Clicks only while no option exists, because a click on an open list could close it.
	if (openChoice && !find('li.bcc-option')) openChoice.click()
	await pause(1_000)
	const option = findByText('li.bcc-option', (text) => text === '内容无需标注')
	if (!option) fail('noDeclaration')
	option.click()
	await pause(1_000)
	// Searches near the declaration if possible, and otherwise in the whole page.
	const around = find('div.statement-content')?.parentElement ?? document.body
	const labels = ['确认', '提交', '发布', '确定']
	// Spans are left out, so the form's own publish button, which is a span, isn't pressed here.
	// The first match in page order wins, not the first label in the list.
	const isConfirmation = (element: HTMLElement) =>
		element.matches('button, div') && element.childElementCount === 0 && labels.includes(textOf(element))
	;[...around.querySelectorAll<HTMLElement>('*')].find(isConfirmation)?.click()
}
