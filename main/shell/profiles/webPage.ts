import type { CdpConnection, CdpEvent } from '../cdp'

export interface PageSize {
	width: number
	height: number
}

/** A page that the app controls in the browser of a profile, such as the web site of a vendor. */
export interface WebPage {
	/** The address that the page shows now. */
	readonly url: string
	/**
	 * Loads an address. After `timeoutMs` this resolves even if the page is incomplete, but throws if nothing has
	 * arrived.
	 */
	load(url: string, timeoutMs: number): Promise<void>
	/**
	 * Runs a script in the page, in the same context as the page's own scripts and as if the user had triggered it.
	 * Returns its awaited result. Throws after `timeoutMs`, and if the page closes, crashes or loads another document.
	 */
	run<Result = unknown>(script: string, timeoutMs: number): Promise<Result>
	/** Replaces the content of the focused field by keyboard input. */
	type(text: string): Promise<void>
	/** Gives files to a file input. `input` is a script that returns this element. */
	setFiles(input: string, paths: string[]): Promise<void>
	/** Any command of the DevTools protocol. */
	call<Result = unknown>(method: string, params?: object): Promise<Result>
	/** Resolves when the page is gone, whoever closed it. */
	readonly closed: Promise<void>
	close(): Promise<void>
}

interface Evaluated {
	result: { value?: never; objectId?: string }
	exceptionDetails?: { text: string; exception?: { description?: string } }
}

/** A script that says whether text is selected. `getSelection` doesn't include the selection in a form field. */
const HAS_SELECTION = `(({ selectionStart: start, selectionEnd: end }) =>
	start === undefined ? !getSelection().isCollapsed : start !== end)(document.activeElement)`
const BACKSPACE = { key: 'Backspace', code: 'Backspace', windowsVirtualKeyCode: 8 }
const ENTER = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13, text: '\r' }
const SHIFT = 8
/** The limit for steps that normally take no time. */
const STEP_MS = 30_000

export class DrivenPage implements WebPage {
	url = 'about:blank'
	isClosed = false
	hasFailed = false
	readonly closed: Promise<void>
	private markClosed = () => {}
	private loadedId = ''
	private onLoad = (_loaderId: string) => {}
	/**
	 * The functions in `waiting` end calls that wait for an answer of the page. Those in `leaving` end scripts that run
	 * in its current document.
	 */
	private readonly waiting = new Set<(error: Error) => void>()
	private readonly leaving = new Set<() => void>()

	constructor(
		private readonly cdp: CdpConnection,
		private readonly targetId: string,
		private readonly sessionId: string,
	) {
		this.closed = new Promise((resolve) => {
			this.markClosed = resolve
		})
		this.listen((event) => this.hear(event))
	}

	/** Hears what the browser tells of the page, until it is gone. */
	listen(listener: (event: CdpEvent) => void): void {
		void this.closed.then(this.cdp.listen(this.sessionId, listener))
	}

	async prepare(): Promise<void> {
		await Promise.all([
			this.call('Page.enable'),
			this.call('Page.setLifecycleEventsEnabled', { enabled: true }),
			// Keeps the page running while it is minimised or covered by another window.
			this.call('Emulation.setFocusEmulationEnabled', { enabled: true }),
		])
	}

	call<Result = unknown>(method: string, params: object = {}): Promise<Result> {
		return this.cdp.send<Result>(method, params, this.sessionId)
	}

	async load(url: string, timeoutMs: number): Promise<void> {
		const giveUpAt = performance.now() + timeoutMs
		const inTime = <Answer>(step: Promise<Answer>) =>
			this.answerOf(step, giveUpAt - performance.now()).catch((error) => {
				if (error instanceof NoAnswerError) return undefined
				throw error
			})
		const answer = await inTime(this.call<{ errorText?: string; loaderId?: string }>('Page.navigate', { url }))
		if (!answer) {
			// The page may hang. `hasFailed` makes the next caller get another one.
			this.hasFailed = true
			throw new Error(`page load failed: nothing came within ${timeoutMs / 1_000} s`)
		}
		if (answer.errorText) throw new Error(`page load failed: ${answer.errorText}`)
		if (answer.loaderId) await inTime(this.whenLoaded(answer.loaderId))
	}

	async run<Result>(script: string, timeoutMs: number): Promise<Result> {
		let leave = () => {}
		const changed = new Promise<never>((_, reject) => {
			leave = () => reject(new Error('The page went elsewhere'))
			this.leaving.add(leave)
		})
		try {
			const answer = this.evaluate(script, { awaitPromise: true, returnByValue: true }, timeoutMs)
			return (await Promise.race([answer, changed])).result.value as Result
		} finally {
			this.leaving.delete(leave)
		}
	}

	async type(text: string): Promise<void> {
		await this.press({ key: 'a', code: 'KeyA', commands: ['selectAll'] })
		// In an empty editor, Backspace may remove something beside the text, such as a chosen tool.
		if (await this.run(HAS_SELECTION, STEP_MS)) await this.press(BACKSPACE)
		for (const [index, line] of text.split(/\r\n?|\n/).entries()) {
			// In a chat, Enter without Shift would send the text.
			if (index > 0) await this.press({ ...ENTER, modifiers: SHIFT })
			if (line) await this.answerOf(this.call('Input.insertText', { text: line }), STEP_MS)
		}
	}

	async setFiles(input: string, paths: string[]): Promise<void> {
		const { result } = await this.evaluate(input, {}, STEP_MS)
		if (!result.objectId) throw new Error('The page has no such file input')
		const files = { files: paths, objectId: result.objectId }
		await this.answerOf(this.call('DOM.setFileInputFiles', files), STEP_MS)
	}

	close = (): Promise<void> => this.end()

	/** Closes the page, even if it no longer answers. */
	async end(): Promise<void> {
		if (!this.isClosed) await this.cdp.send('Target.closeTarget', { targetId: this.targetId }).catch(() => {})
		await this.closed
	}

	/** The browser says that the page is no more. */
	onClosed(): void {
		this.isClosed = true
		this.fail(new Error('The page was closed'))
		this.markClosed()
	}

	onCrashed(): void {
		this.hasFailed = true
		this.fail(new Error('The page has crashed'))
	}

	private async press(key: object): Promise<void> {
		await this.answerOf(this.call('Input.dispatchKeyEvent', { type: 'keyDown', ...key }), STEP_MS)
		const released = { type: 'keyUp', ...key, commands: undefined, text: undefined }
		await this.answerOf(this.call('Input.dispatchKeyEvent', released), STEP_MS)
	}

	private async evaluate(expression: string, options: object, timeoutMs: number): Promise<Evaluated> {
		const asked = this.call<Evaluated>('Runtime.evaluate', { expression, userGesture: true, ...options })
		const answer = await this.answerOf(asked, timeoutMs)
		const { exceptionDetails: thrown } = answer
		if (thrown) throw new Error(thrown.exception?.description ?? thrown.text)
		return answer
	}

	private whenLoaded(loaderId: string): Promise<void> {
		// The page may have finished loading before the answer with its `loaderId` was handled.
		if (this.loadedId === loaderId) return Promise.resolve()
		return new Promise((resolve) => {
			this.onLoad = (id) => id === loaderId && resolve()
		})
	}

	/** Rejects after `timeoutMs`, or when the page closes or crashes, because the browser then never answers. */
	private async answerOf<Answer>(answer: Promise<Answer>, timeoutMs: number): Promise<Answer> {
		let timer: NodeJS.Timeout | undefined
		let fail = (_: Error) => {}
		const failed = new Promise<never>((_, reject) => {
			fail = reject
			timer = setTimeout(() => reject(new NoAnswerError(timeoutMs)), timeoutMs)
		})
		if (this.isClosed) fail(new Error('The page was closed'))
		this.waiting.add(fail)
		try {
			return await Promise.race([failed, answer])
		} finally {
			clearTimeout(timer)
			this.waiting.delete(fail)
		}
	}

	private fail(error: Error): void {
		for (const fail of [...this.waiting]) fail(error)
	}

	private hear({ method, params }: CdpEvent): void {
		if (method === 'Page.frameNavigated' && !params.frame.parentId) {
			this.url = params.frame.url + (params.frame.urlFragment ?? '')
			for (const leave of [...this.leaving]) leave()
		}
		if (method === 'Page.navigatedWithinDocument' && params.frameId === this.targetId) this.url = params.url
		if (method === 'Page.lifecycleEvent' && params.name === 'load' && params.frameId === this.targetId) {
			this.loadedId = params.loaderId
			this.onLoad(params.loaderId)
		}
		if (method === 'Page.javascriptDialogOpening') {
			// Dialogs have to be answered, or the page would wait for ever. Questions are cancelled.
			const accept = params.type === 'alert' || params.type === 'beforeunload'
			this.call('Page.handleJavaScriptDialog', { accept }).catch(() => {})
		}
	}
}

class NoAnswerError extends Error {
	constructor(timeoutMs: number) {
		super(`The page did not answer within ${Math.round(timeoutMs / 1000)} s`)
	}
}
