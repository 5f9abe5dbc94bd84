/**
 * The bridge is the script that connects pages with the main process. The browser runs it in the documents of the app's
 * windows, before their own scripts.
 */

import { preventBrowserActions } from './browserKeys'
import { type BridgeConfig, createChannels } from './channels'
import { showLoadingIndicator } from './loadingIndicator'
import { servedAddress } from './servedAddress'

declare const BRIDGE: BridgeConfig

function start(config: BridgeConfig): void {
	const scope = globalThis as unknown as Record<string, unknown>
	const farewell = scope[config.farewellBinding] as (text: string) => void
	// Removes the binding from every document, because only the bridge may use it.
	delete scope[config.farewellBinding]
	if (window !== window.top || location.origin !== config.origin) return

	const { facade, request } = createChannels(config, farewell)
	const getPathForFile = async (file: File): Promise<string> => {
		const name = `file-${crypto.randomUUID()}`
		Object.defineProperty(scope, name, { value: file, configurable: true })
		try {
			return (await request('shell:file-path', name)) as string
		} finally {
			delete scope[name]
		}
	}
	const readableUrl = (url: string): string => servedAddress(url, config.schemeServer) ?? url
	Object.defineProperty(scope, config.globalName, {
		value: Object.freeze({
			...config.facts,
			channels: Object.freeze(facade),
			fileUtils: Object.freeze({ getPathForFile, readableUrl }),
		}),
	})

	document.addEventListener('readystatechange', () => (document.title = config.title), { once: true })

	const tell = (channel: string, value: unknown) => void request(channel, value).catch(() => {})
	const dark = matchMedia('(prefers-color-scheme: dark)')
	dark.addEventListener('change', () => tell('shell:dark', dark.matches))
	tell('shell:dark', dark.matches)
	addEventListener('resize', () => tell('shell:resized', null))
	window.open = (url) => {
		tell('shell:new-window', new URL(String(url ?? ''), location.href).href)
		return null
	}
	askForNewWindows((url) => tell('shell:new-window', url))
	preventBrowserActions(config.accelerators, (role) => tell('shell:menu', role))
	showLoadingIndicator()
}

/**
 * Calls `ask` for links with `target="_blank"`, and for those clicked with the middle button or a key held down,
 * instead of letting the browser open a new window.
 */
function askForNewWindows(ask: (url: string) => void): void {
	const onClick = (event: MouseEvent) => {
		const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement)
		if (!link?.href || event.defaultPrevented) return
		const opensWindow =
			link.target === '_blank' || event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey
		if (!opensWindow || link.hasAttribute('download')) return
		event.preventDefault()
		ask(link.href)
	}
	addEventListener('click', onClick)
	addEventListener('auxclick', (event) => {
		if (event.button === 1) onClick(event)
	})
}

start(BRIDGE)
