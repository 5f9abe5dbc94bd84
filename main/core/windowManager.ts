import { BUILTIN_BACKGROUND } from '#shared'
import type { AppWindow, WindowOptions } from '../shell'
import { desktop, dialogs, openExternal } from './desktop'
import { reportToErrorHook } from './errorHook'
import { wording } from './wording'

type WindowSize = Pick<WindowOptions, 'title' | 'width' | 'height' | 'minWidth' | 'minHeight'>

/** The windows that pages may open. Each has its screen in the pages' `WindowRoleRouter`. */
const roleWindows = {
	settings: { title: 'Vellora · Settings', width: 800, height: 680 },
	layers: { title: 'Vellora · Layers', width: 720, height: 680 },
	plugins: { title: 'Vellora · Plugins', width: 800, height: 680 },
	shortcuts: { title: 'Vellora · Shortcuts', width: 720, height: 680 },
	records: { title: 'Vellora · Records', width: 800, height: 680 },
	export: { title: 'Vellora · Import / Export', width: 800, height: 680 },
	cloud: { title: 'Vellora · Cloud Room', width: 720, height: 680 },
	aigenerator: { title: 'Vellora · AI Generator', width: 880, height: 680 },
	assetlibrary: { title: 'Vellora · Asset Library', width: 800, height: 680 },
	macrolibrary: { title: 'Vellora · Macro Library', width: 800, height: 680 },
	trace: { title: 'Vellora · Trace', width: 800, height: 720 },
} satisfies Record<string, Partial<WindowSize>>

export type WindowRole = keyof typeof roleWindows
export const WINDOW_ROLES = Object.keys(roleWindows) as WindowRole[]

/** The colour and translucency that a theme gives to windows. */
export interface ThemeWindowSlot {
	themeId: string
	background: string
	vibrancy: 'default' | 'none'
}

export interface WindowThemeSlots {
	mode: 'auto' | 'dark' | 'light'
	slots: { dark: ThemeWindowSlot; light: ThemeWindowSlot }
}

const MAIN_ROLE = 'main'
const ROLE_WINDOW_MINIMUM = { minWidth: 480, minHeight: 540 }
/** The address of the page that all windows show. They can't load any other. */
const pageUrl = () => `${desktop().origin}/index.html`

let themeSlots: WindowThemeSlots | undefined

export const setWindowThemeSlots = (slots: WindowThemeSlots): void => {
	themeSlots = slots
}

function activeThemeSlot(): ThemeWindowSlot | null {
	if (!themeSlots) return null
	const { mode, slots } = themeSlots
	return slots[mode === 'auto' ? systemLook() : mode]
}

const windowBackgroundColor = (): string => activeThemeSlot()?.background ?? BUILTIN_BACKGROUND[systemLook()]

const systemLook = () => (desktop().isDark ? 'dark' : 'light')

/** Errors are ignored, because a window works without the colour too. */
function applyWindowTheme(window: AppWindow): void {
	window.setBackground(windowBackgroundColor()).catch(() => {})
}

export const applyThemeToWindows = (): void => desktop().windows.forEach(applyWindowTheme)

export const windowForSender = (senderId: number): AppWindow | undefined => desktop().windowOf(senderId)

/** Whether this is the address of the app's page, whatever its query or fragment. */
export function isAppUrl(url: string): boolean {
	const [address] = url.split(/[?#]/, 1)
	return address === pageUrl()
}

function mayNavigate(url: string): boolean {
	if (isAppUrl(url)) return true
	console.warn(`[window] blocked navigation to a non-app URL: ${url}`)
	return false
}

/** Opens the address in the system's browser, but only if it begins with `https:`. */
function onNewWindow(url: string): void {
	if (!url.startsWith('https:')) return
	openExternal(url).catch((error) => console.error('[window] the system browser could not be opened:', error))
}

/** Windows that are still opening, by their role. A second request gets the same window instead of another one. */
const opening = new Map<string, Promise<AppWindow>>()

function findWindow(role: string): Promise<AppWindow> | undefined {
	const open = desktop().windows.find((window) => window.options.role === role)
	return opening.get(role) ?? (open && Promise.resolve(open))
}

async function openAppWindow(role: string, size: WindowSize, query: Record<string, string> = {}): Promise<AppWindow> {
	const opened = openPage(role, size, query)
	opening.set(role, opened)
	try {
		return await opened
	} finally {
		opening.delete(role)
	}
}

async function openPage(role: string, size: WindowSize, query: Record<string, string>): Promise<AppWindow> {
	const background = windowBackgroundColor()
	// If the user closes the main window or the last window during an upload, the page asks for confirmation first. The
	// main window's nodes may need the upload, and the app usually ends with its last window.
	const mayStay = () => role === MAIN_ROLE || desktop().windows.length === 1
	const window = await desktop().openWindow({ role, ...size, background, mayNavigate, onNewWindow, mayStay })
	window.on('gone', (reason) => {
		console.error(`[window] render-process-gone: ${reason}`)
		reload(window)
	})
	window.on('unresponsive', () => {
		console.error(`[window] ${role} window unresponsive`)
		askToReload(window).catch((error) => console.error('[window] the question could not be shown:', error))
	})
	await window.load(withQuery(query))
	return window
}

function withQuery(query: Record<string, string>): string {
	const text = new URLSearchParams(query).toString()
	return text ? `${pageUrl()}?${text}` : pageUrl()
}

export async function createMainWindow(): Promise<AppWindow> {
	const size = { title: 'Vellora', width: 1280, height: 960, minWidth: 960, minHeight: 600 }
	return await openAppWindow(MAIN_ROLE, size)
}

const reload = (window: AppWindow): void => {
	window.reload().catch((error) => console.error('[window] the page could not be loaded again:', error))
}

async function askToReload(window: AppWindow): Promise<void> {
	const say = await wording()
	const { title } = window.options
	const answer = await dialogs().question({
		title: say(`${title} 未响应`, `${title} is not responding`),
		message: say(
			'窗口暂时没有响应，可能正在处理大量数据。',
			'The window has not answered for a while. It may be working on a lot of data.',
		),
		buttons: [say('等待', 'Wait'), say('重新加载', 'Reload')],
	})
	if (answer === 1 && !window.isClosed) reload(window)
}

export function focusOrCreateMainWindow(): void {
	const shown = findWindow(MAIN_ROLE)?.then(bringForward) ?? createMainWindow()
	shown.catch((error) => reportToErrorHook(error, 'window.create'))
}

export const mainWindow = (): AppWindow | undefined =>
	desktop().windows.find((window) => window.options.role === MAIN_ROLE)

/** The id of the window that shows the canvas. */
export const mainWindowId = (): number | undefined => mainWindow()?.id

/** Brings the window of a page to the front, if it is still open. */
export function bringWindowForward(senderId: number): void {
	const window = windowForSender(senderId)
	if (window) bringForward(window).catch((error) => console.warn('[window]', error))
}

async function bringForward(window: AppWindow): Promise<void> {
	await window.restore()
	await window.focus()
}

export async function openRoleWindow(
	role: WindowRole,
	tab?: string,
	extraQuery: Record<string, string> = {},
): Promise<number> {
	const query = { window: role, ...(tab !== undefined && { tab }), ...extraQuery }
	const found = findWindow(role)
	if (!found) return (await openAppWindow(role, { ...roleWindows[role], ...ROLE_WINDOW_MINIMUM }, query)).id
	const open = await found
	await open.restore()
	if (tab !== undefined || Object.keys(extraQuery).length > 0) await open.load(withQuery(query)).catch(() => {})
	await open.focus()
	return open.id
}

/** Whether to turn hardware acceleration off: on Windows 7, whose drivers are old, and if `VELLORA_NO_GPU` is 1. */
export const needsSoftwareGraphics = (platform: NodeJS.Platform, release: string): boolean =>
	process.env.VELLORA_NO_GPU === '1' || (platform === 'win32' && release.startsWith('6.1'))
