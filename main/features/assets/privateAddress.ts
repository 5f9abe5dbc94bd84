import { type LookupAddress, lookup } from 'node:dns'
import type { LookupFunction } from 'node:net'
import ipaddr from 'ipaddr.js'

/** This computer and the networks around it. */
const PRIVATE_RANGES = [
	...['0.0.0.0/8', '10.0.0.0/8', '127.0.0.0/8', '169.254.0.0/16', '172.16.0.0/12', '192.168.0.0/16', '100.64.0.0/10'],
	...['::/128', '::1/128', 'fc00::/7', 'fe80::/10'],
].map((range) => ipaddr.parseCIDR(range))

function isPrivateAddress(text: string): boolean {
	// `process` turns an IPv4 address that is written as an IPv6 one into an IPv4 address.
	const address = ipaddr.process(text)
	return PRIVATE_RANGES.some((range) => address.kind() === range[0].kind() && address.match(range))
}

/**
 * `true` for everything but URLs of the public web. Whether a host name leads to a private address is checked later, by
 * `lookUpPublicAddress`.
 */
export function isPrivateOrLocalUrl(text: string): boolean {
	if (!URL.canParse(text)) return true
	const { protocol, hostname } = new URL(text)
	if (protocol !== 'http:' && protocol !== 'https:') return true
	const host = hostname.replace(/^\[|\]$|\.+$/g, '')
	if (ipaddr.isValid(host)) return isPrivateAddress(host)
	return host === '' || host === 'localhost' || /\.(localhost|local|internal)$/.test(host)
}

export class PrivateAddressError extends Error {}

/** Finds the addresses of a name for a connection, and passes over private ones. */
export const lookUpPublicAddress: LookupFunction = (hostname, options, callback) => {
	lookup(hostname, { ...options, all: true }, (error, found: LookupAddress[] = []) => {
		const open = found.filter(({ address }) => !isPrivateAddress(address))
		const failure = error ?? (open.length === 0 ? new PrivateAddressError(`${hostname} is a private address`) : null)
		if (failure || options.all) callback(failure, open)
		else callback(null, open[0]!.address, open[0]!.family)
	})
}
