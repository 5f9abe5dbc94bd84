import { onTestFinished, vi } from 'vitest'
import { recordOf } from '#ai'
import { startVendor, type VendorApi } from '../app/vendors/startVendor'

/** A stand-in that is asked whenever somebody calls the vendor's own address. */
export async function startAtOwnHost(type: string, ...apis: VendorApi[]) {
	const vendor = await startVendor(...apis)
	const { origin } = new URL(recordOf(type).host!)
	const call = fetch
	vi.stubGlobal('fetch', (url: string, request?: RequestInit) => call(url.replace(origin, vendor.url), request))
	onTestFinished(() => {
		vi.unstubAllGlobals()
		vendor.close()
	})
	return vendor
}
