/*
 * Publishes a picture post on Rednote from inside the page: it loads the pictures, switches to the
 * picture tab, hands them over, and then fills in title and text before `publish` takes over.
 */
import type { PublishMedia } from '../../../packages/shared/publishing/publishing'
import {
	type AskToPublish,
	fail,
	fillTitle,
	findByText,
	giveFiles,
	loadPicture,
	type PageText,
	paste,
	pause,
	publish,
	until,
	waitForElement,
} from './steps'

const TAB = 'span[class="title"]'
const TITLE = 'input[type="text"]'
const EDITOR = 'div[contenteditable="true"]'

interface Payload {
	data: PageText & { images?: PublishMedia[] }
}

export default async function publishRednoteDynamic({ data }: Payload, ask: AskToPublish): Promise<void> {
	const { title = '', content = '', tags = [], images = [] } = data
	// Checked before the page is touched.
	if (images.length === 0) fail('noPictures')
	// Keeps the order of the pictures. One that can't be loaded ends the run.
	const pictures = await Promise.all(images.map(loadPicture))

	await waitForElement(TAB)
	await pause(1_000)
	const tab = await until(() => findByText(TAB, (text) => text.includes('上传图文')), 10_000)
	if (!tab) fail('elementMissing', { selector: `${TAB} 上传图文`, limit: 10_000 })
	tab.click()
	tab.dispatchEvent(new MouseEvent('click', { bubbles: true }))
	await pause(1_000)

	giveFiles(await waitForElement<HTMLInputElement>('input[type="file"]'), pictures, ['change'])
	await pause(7_000)
	fillTitle(await waitForElement<HTMLInputElement>(TITLE), title)
	const editor = await waitForElement(EDITOR)
	// The content "Hi" with the tags "a" and "b" becomes "Hi #a# #b#", pasted in one go.
	await paste(editor, [content, ...tags.map((tag) => `#${tag}#`)].join(' '))
	await pause(1_000)
	editor.blur()
	await pause(2_000)
	await publish({
		text: data,
		title: TITLE,
		editor: EDITOR,
		button: 'button',
		findButton: () => findByText('button', (text) => text.includes('发布')),
		ask,
	})
}
