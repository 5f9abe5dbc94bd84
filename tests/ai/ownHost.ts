import { onTestFinished, vi } from 'vitest'
import { startVendor, type VendorApi } from '../app/vendors/startVendor'

/** Starts a stand-in that gets all requests to the vendor's real address, such as `https://api.openai.com`. */
export async function startAtOwnHost(origin: string, ...apis: VendorApi[]) {
	const vendor = await startVendor(...apis)
	const call = fetch
	vi.stubGlobal('fetch', (url: string, request?: RequestInit) => call(url.replace(origin, vendor.url), request))
	onTestFinished(() => {
		vi.unstubAllGlobals()
		vendor.close()
	})
	return vendor
}
