import type { CdpConnection, CdpEvent } from '../cdp'

export interface PageSize {
	width: number
	height: number
}

/** A page of somebody else's site that the app works in. */
export interface WebPage {
	/** What it shows now. */
	readonly url: string
	/** Goes there. After its time it goes on with what has come so far. */
	load(url: string, timeoutMs: number): Promise<void>
	/**
	 * Gives what the script's text comes to, awaited, in the page's own world and as if its user had caused it. Fails when
	 * its time is up, and when the page closes, crashes or goes elsewhere.
	 */
	run<Result = unknown>(script: string, timeoutMs: number): Promise<Result>
	/** Replaces what the focused field holds, as somebody at the keyboard would. */
	type(text: string): Promise<void>
	/** Gives files to the file input that the script's text comes to. */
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

/** A field tells its selection itself. */
const HAS_SELECTION = `(({ selectionStart: start, selectionEnd: end }) =>
	start === undefined ? !getSelection().isCollapsed : start !== end)(document.activeElement)`
const BACKSPACE = { key: 'Backspace', code: 'Backspace', windowsVirtualKeyCode: 8 }
const ENTER = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13, text: '\r' }
const SHIFT = 8

export class DrivenPage implements WebPage {
	url = 'about:blank'
	isClosed = false
	hasFailed = false
	readonly closed: Promise<void>
	private markClosed = () => {}
	private loaded: { loaderId: string; done(): void } | undefined
	/** Ends what waits for an answer of the page that is shown now. */
	private readonly running = new Set<(error: Error) => void>()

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
			// Else a page stalls that is minimised, or behind another one.
			this.call('Emulation.setFocusEmulationEnabled', { enabled: true }),
		])
	}

	call<Result = unknown>(method: string, params: object = {}): Promise<Result> {
		return this.cdp.send<Result>(method, params, this.sessionId)
	}

	async load(url: string, timeoutMs: number): Promise<void> {
		const late = deadline(timeoutMs)
		try {
			const going = this.unlessGone(
				this.call<{ errorText?: string; loaderId?: string }>('Page.navigate', { url }),
				true,
			)
			const answer = await Promise.race([going, late.reached])
			if (answer?.errorText) throw new Error(`page load failed: ${answer.errorText}`)
			const { loaderId } = answer ?? {}
			if (!loaderId) return
			const loading = new Promise<void>((done) => {
				this.loaded = { loaderId, done }
			})
			await Promise.race([this.unlessGone(loading, true), late.reached])
		} finally {
			late.cancel()
		}
	}

	async run<Result>(script: string, timeoutMs: number): Promise<Result> {
		const late = deadline(timeoutMs)
		const answer = this.evaluate(script, { awaitPromise: true, returnByValue: true })
		const timedOut = late.reached.then(() => {
			throw new Error(`The page did not answer within ${timeoutMs / 1000} s`)
		})
		try {
			const { result } = await Promise.race([this.unlessGone(answer), timedOut])
			return result.value as Result
		} finally {
			late.cancel()
		}
	}

	async type(text: string): Promise<void> {
		await this.press({ key: 'a', code: 'KeyA', commands: ['selectAll'] })
		// In an empty editor it may take away what stands beside the text, such as a chosen tool.
		if (await this.run(HAS_SELECTION, 10_000)) await this.press(BACKSPACE)
		for (const [index, line] of text.split(/\r\n?|\n/).entries()) {
			// Enter alone would send what is written.
			if (index > 0) await this.press({ ...ENTER, modifiers: SHIFT })
			if (line) await this.call('Input.insertText', { text: line })
		}
	}

	async setFiles(input: string, paths: string[]): Promise<void> {
		const { result } = await this.evaluate(input, {})
		if (!result.objectId) throw new Error('The page has no such file input')
		await this.call('DOM.setFileInputFiles', { files: paths, objectId: result.objectId })
	}

	close = (): Promise<void> => this.end()

	/** Also when it no longer answers. */
	async end(): Promise<void> {
		if (!this.isClosed) await this.cdp.send('Target.closeTarget', { targetId: this.targetId }).catch(() => {})
		await this.closed
	}

	/** The browser says that the page is no more. */
	hasClosed(): void {
		this.isClosed = true
		this.endRunning('The page was closed')
		this.markClosed()
	}

	hasCrashed(): void {
		this.hasFailed = true
		this.endRunning('The page has crashed')
	}

	private async press(key: object): Promise<void> {
		await this.call('Input.dispatchKeyEvent', { type: 'keyDown', ...key })
		await this.call('Input.dispatchKeyEvent', { type: 'keyUp', ...key, commands: undefined, text: undefined })
	}

	private async evaluate(expression: string, options: object): Promise<Evaluated> {
		const answer = await this.call<Evaluated>('Runtime.evaluate', { expression, userGesture: true, ...options })
		const { exceptionDetails: thrown } = answer
		if (thrown) throw new Error(thrown.exception?.description ?? thrown.text)
		return answer
	}

	/** The browser answers nothing about a page that is gone meanwhile. */
	private async unlessGone<Answer>(answer: Promise<Answer>, mayChange = false): Promise<Answer> {
		if (this.isClosed) throw new Error('The page was closed')
		let end: (error: Error) => void = () => {}
		const gone = new Promise<never>((_, reject) => {
			end = (error) => (mayChange && error instanceof PageChanged ? undefined : reject(error))
			this.running.add(end)
		})
		try {
			return await Promise.race([answer, gone])
		} finally {
			this.running.delete(end)
		}
	}

	private endRunning(why: string | Error): void {
		for (const end of [...this.running]) end(typeof why === 'string' ? new Error(why) : why)
	}

	private hear({ method, params }: CdpEvent): void {
		if (method === 'Page.frameNavigated' && !params.frame.parentId) {
			this.url = params.frame.url + (params.frame.urlFragment ?? '')
			this.endRunning(new PageChanged())
		}
		if (method === 'Page.navigatedWithinDocument' && params.frameId === this.targetId) this.url = params.url
		if (method === 'Page.lifecycleEvent' && params.name === 'load' && params.loaderId === this.loaded?.loaderId)
			this.loaded?.done()
		if (method === 'Page.javascriptDialogOpening') {
			// Nobody else would answer. What asks for a decision gets none.
			const accept = params.type === 'alert' || params.type === 'beforeunload'
			this.call('Page.handleJavaScriptDialog', { accept }).catch(() => {})
		}
	}
}

class PageChanged extends Error {
	constructor() {
		super('The page went elsewhere')
	}
}

function deadline(timeoutMs: number): { reached: Promise<undefined>; cancel(): void } {
	let timer: NodeJS.Timeout | undefined
	const reached = new Promise<undefined>((resolve) => {
		timer = setTimeout(() => resolve(undefined), timeoutMs)
	})
	return { reached, cancel: () => clearTimeout(timer) }
}
