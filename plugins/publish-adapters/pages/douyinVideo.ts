/*
 * Fills in Douyin's upload form from inside the page and sends it. The film is handed over first,
 * and the title, text, tags and cover are filled in without waiting for its upload, which
 * `publish` allows for at the end.
 */
import type { PublishMedia } from '../../../packages/shared/publishing/publishing'
import {
	type AskToPublish,
	fillTitle,
	findByText,
	giveFiles,
	loadPicture,
	loadVideo,
	type PageText,
	paste,
	pause,
	publish,
	uploadLimitMs,
	waitForElement,
} from './steps'

const TITLE = 'input[placeholder*="作品标题"]'
const EDITOR = 'div.zone-container.editor-kit-container.editor.editor-comp-publish[contenteditable="true"]'
const MOST_TAGS = 5

interface Payload {
	data: PageText & { video?: PublishMedia; cover?: PublishMedia }
}

export default async function publishDouyinVideo({ data }: Payload, ask: AskToPublish): Promise<void> {
	const { title = '', content = '', tags = [], cover } = data
	// Also ends the run if the post has no film.
	const video = await loadVideo(data.video)
	giveFiles(await waitForElement<HTMLInputElement>('input[type=file]'), [video])
	await pause(1_000)
	fillTitle(await waitForElement<HTMLInputElement>(TITLE), title)
	const editor = await waitForElement(EDITOR)
	await paste(editor, `${content} `)
	// Tags are pasted one by one after the text, with a pause after each; a sixth tag is dropped.
	for (const tag of tags.slice(0, MOST_TAGS)) {
		await paste(editor, ` #${tag}`)
		await pause(1_000)
	}
	if (cover) await addCover(cover).catch((error) => console.warn('Douyin 封面上传失败，继续发布流程:', error))
	await pause(3_000)
	// A film of 100 MB has an upload limit of 800,000 ms. Because of `uploadsAfterwards` it is
	// added to the usual 300,000 ms that the site has to leave the form.
	await publish({
		text: data,
		title: TITLE,
		editor: EDITOR,
		button: 'button',
		findButton: () => findByText('button', (text) => text === '发布'),
		ask,
		uploadMs: uploadLimitMs(video),
		uploadsAfterwards: true,
	})
}

async function addCover(cover: PublishMedia): Promise<void> {
	await pause(2_000)
	// The clickable entry has no selector of its own here and is reached as the third nested first
	// child.
	const entry = (await waitForElement('div.content-upload-new')).firstElementChild?.firstElementChild?.firstElementChild
	if (!(entry instanceof HTMLElement)) return
	const picture = await loadPicture(cover)
	if (!picture.type.includes('image/')) return
	entry.click()
	await pause(1_000)
	giveFiles(await waitForElement<HTMLInputElement>('input[type="file"].semi-upload-hidden-input'), [picture])
	await pause(3_000)
	const isDone = (text: string) => text === '完成'
	findByText('button.semi-button.semi-button-primary.semi-button-light', isDone)?.click()
}
