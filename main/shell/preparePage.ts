import type { BridgeConfig } from './bridge/channels'
import { servedAddress } from './bridge/servedAddress'
import type { CdpEvent } from './cdp'
import type { AppWindow } from './window'

const FAREWELL_BINDING = 'shellFarewell'

export interface PageSetup {
	/** The built bridge script. */
	bridgeScript: string
	bridge: Omit<BridgeConfig, 'farewellBinding' | 'title'>
	/** Takes what a document sends while it closes. */
	hearFarewell(text: string): void
}

/**
 * Adds the bridge to the pages that the window will show, and controls which addresses it loads. Await this before
 * loading a page, which would otherwise have no bridge.
 */
export async function preparePage(window: AppWindow, { bridgeScript, bridge, hearFarewell }: PageSetup): Promise<void> {
	const { schemeServer } = bridge
	window.listen(({ method, params }: CdpEvent) => {
		if (method === 'Runtime.bindingCalled' && params.name === FAREWELL_BINDING) hearFarewell(params.payload)
		if (method !== 'Fetch.requestPaused') return
		const { requestId, request, frameId } = params
		const served = servedAddress(request.url, schemeServer)
		const isWholePage = frameId === window.targetId
		const answer = (command: string, details: object = {}): void => {
			window.call(`Fetch.${command}`, { requestId, ...details }).catch(() => {})
		}
		if (served) answer('fulfillRequest', { responseCode: 302, responseHeaders: [{ name: 'Location', value: served }] })
		else if (isWholePage && !window.options.mayNavigate(request.url)) answer('failRequest', { errorReason: 'Aborted' })
		else answer('continueRequest')
	})

	const config: BridgeConfig = { ...bridge, farewellBinding: FAREWELL_BINDING, title: window.options.title }
	const source = `{const BRIDGE=${JSON.stringify(config)};${bridgeScript}}`
	const documents = { urlPattern: '*', resourceType: 'Document' }
	const schemes = schemeServer.schemes.map((scheme) => ({ urlPattern: `${scheme}://*` }))
	await Promise.all([
		window.call('Page.enable'),
		// Without this, `Runtime.bindingCalled` isn't emitted.
		window.call('Runtime.enable'),
		window.call('Runtime.addBinding', { name: FAREWELL_BINDING }),
		window.call('Page.addScriptToEvaluateOnNewDocument', { source }),
		window.call('Fetch.enable', { patterns: [documents, ...schemes] }),
		window.setBackground(window.options.background),
	])
}
