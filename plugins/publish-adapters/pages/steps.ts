import { fillGaps } from '../../../packages/shared/gaps'
import type { PublishMedia } from '../../../packages/shared/publishing/publishing'
import { publishReasons } from '../../../packages/shared/reasons/publishReasons'

/** What the functions for the platforms' upload pages have in common. Each is bundled with its own copy. */

export interface PageText {
	title?: string
	content?: string
	tags?: string[]
}

/** Asks the app whether the post may be sent now. If not, the promise never resolves. */
export type AskToPublish = () => Promise<void>

export function fail(name: keyof typeof publishReasons, gaps?: Record<string, string | number>): never {
	throw new Error(fillGaps(publishReasons[name], gaps))
}

export const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms))

/** Calls `look` until it finds something. Returns `undefined` when the time is up. */
export async function until<Found>(look: () => Found, limitMs: number, everyMs = 200): Promise<Found | undefined> {
	for (const giveUpAt = performance.now() + limitMs; ; await pause(everyMs)) {
		const found = look()
		if (found) return found
		if (performance.now() > giveUpAt) return undefined
	}
}

export const find = <Kind extends HTMLElement>(selector: string): Kind | null => document.querySelector<Kind>(selector)

export const textOf = (element: Element): string => element.textContent.trim()

/** The first element whose text fits. */
export const findByText = (selector: string, isMeant: (text: string) => boolean): HTMLElement | undefined =>
	[...document.querySelectorAll<HTMLElement>(selector)].find((element) => isMeant(textOf(element)))

export const findSoon = async <Kind extends HTMLElement>(selector: string, limitMs = 10_000) =>
	(await until(() => find<Kind>(selector), limitMs)) ?? undefined

export const waitForElement = async <Kind extends HTMLElement>(selector: string, limit = 10_000): Promise<Kind> =>
	(await findSoon<Kind>(selector, limit)) ?? fail('elementMissing', { selector, limit })

const EXTENSIONS: Record<string, string> = {
	'video/mp4': 'mp4',
	'video/quicktime': 'mov',
	'video/webm': 'webm',
	'image/png': 'png',
	'image/jpeg': 'jpg',
	'image/webp': 'webp',
	'image/gif': 'gif',
}

/**
 * Loads a picture or film as a file. Reads it as a blob, because a film may be larger than the memory, and the browser
 * keeps large blobs on the disk.
 */
async function loadFile({ name, url, type = '' }: PublishMedia, refused: (status: number) => never): Promise<File> {
	const lost = () => fail('mediumLost', { name })
	const response = await fetch(url).catch(lost)
	if (!response.ok) refused(response.status)
	const blob = await response.blob().catch(lost)
	// Files from connected nodes may have neither a type nor an extension, and forms refuse such files.
	const ownType = blob.type === 'application/octet-stream' ? type || blob.type : blob.type
	const extension = EXTENSIONS[ownType]
	return new File([blob], name.includes('.') || !extension ? name : `${name}.${extension}`, { type: ownType })
}

export const loadVideo = (video: PublishMedia | undefined): Promise<File> =>
	video ? loadFile(video, (status) => fail('videoUnread', { status })) : fail('noVideo')

export const loadPicture = (picture: PublishMedia): Promise<File> =>
	loadFile(picture, (status) => fail('pictureUnread', { name: picture.name, status }))

export function giveFiles(input: HTMLInputElement, files: File[], events = ['change', 'input']): void {
	const transfer = new DataTransfer()
	for (const file of files) transfer.items.add(file)
	input.files = transfer.files
	for (const type of events) input.dispatchEvent(new Event(type, { bubbles: true }))
}

/** Fills in the field as if the user had typed, because forms made with React ignore a value that is only assigned. */
export function fillField(field: HTMLInputElement, value: string): void {
	Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(field, value)
	for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
}

export function fillTitle(field: HTMLInputElement, title: string): void {
	const limit = field.maxLength
	if (limit >= 0 && title.length > limit) fail('titleTooLong', { limit })
	field.focus()
	fillField(field, title)
}

export async function paste(editor: HTMLElement, text: string): Promise<void> {
	editor.focus()
	// Some editors lose text that is pasted right after the focus.
	await pause(200)
	const clipboardData = new DataTransfer()
	clipboardData.setData('text/plain', text)
	editor.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
}

/** Only the letters and digits of a text, because sites change spaces, line breaks and punctuation. */
const lettersOf = (text: string): string => text.normalize('NFKC').replace(/[^\p{L}\p{N}]/gu, '')

const shows = (shown: string | undefined, text = ''): boolean => lettersOf(shown ?? '').includes(lettersOf(text))

/** How long an upload may take: ten minutes, and the time that the file needs at 4 Mbit/s. */
export const uploadLimitMs = ({ size }: File): number => 600_000 + (size / 1e6) * 2_000

const SITE_PATIENCE_MS = 300_000
const GONE_MS = 10_000

const place = (): string => location.origin + location.pathname

const isOff = (button: HTMLElement): boolean => button.matches(':disabled, [aria-disabled="true"]')

interface Publishing {
	text: PageText
	title: string
	editor: string
	/** How the error message names the button if there is none. */
	button: string
	findButton(): HTMLElement | null | undefined
	ask: AskToPublish
	/** How long the button may stay disabled while the site processes the upload. */
	uploadMs?: number
	/** The button already works while the film is being uploaded. The site then leaves the form after the upload. */
	uploadsAfterwards?: boolean
	/**
	 * Answers what the site asks after the button was pressed. Called again and again until the site has left the form.
	 */
	meanwhile?(): Promise<void>
	/** Why the site has not left the form. */
	stays?(): keyof typeof publishReasons
}

/** Presses the site's button once the form is filled in, and waits until the site has left the form. */
export async function publish(post: Publishing): Promise<void> {
	const { text, findButton, uploadMs = 600_000, meanwhile = async () => {} } = post
	const isReady = () => {
		const button = findButton()
		return button && !isOff(button)
	}
	const checkTexts = () => {
		if (!shows(find<HTMLInputElement>(post.title)?.value, text.title)) fail('titleNotTaken')
		if (!shows(find(post.editor)?.textContent, text.content)) fail('contentNotTaken')
	}
	if (!(await until(findButton, 10_000))) fail('noPublishButton', { selector: post.button })
	// Checked here already, because without these texts the button may stay disabled until the time is up.
	checkTexts()
	if (!(await until(isReady, uploadMs, 1_000))) fail(text.title ? 'buttonStaysOff' : 'buttonWantsTitle')
	checkTexts()
	await post.ask()
	const form = place()
	findButton()?.click()

	let goneSince: number | undefined
	const hasLeft = () => {
		if (place() !== form) return true
		goneSince = findButton() ? undefined : (goneSince ?? performance.now())
		return goneSince !== undefined && performance.now() - goneSince >= GONE_MS
	}
	const giveUpAt = performance.now() + SITE_PATIENCE_MS + (post.uploadsAfterwards ? uploadMs : 0)
	while (!hasLeft()) {
		if (performance.now() > giveUpAt) fail(post.stays?.() ?? 'publishFormStays')
		await meanwhile()
		await pause(500)
	}
}
