import { onTestFinished, vi } from 'vitest'
import { startVendor, type VendorApi } from '../app/vendors/startVendor'

/** A stand-in that is asked whenever somebody calls the vendor's own address, such as "https://api.openai.com". */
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
