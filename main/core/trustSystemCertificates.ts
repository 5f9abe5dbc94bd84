import tls from 'node:tls'

/**
 * Makes all requests trust the certificates that the system trusts. Companies that inspect the traffic of their
 * computers install their own certificate there. Node.js can do this from 22.19 and 24.5 on.
 */
export function trustSystemCertificates(): void {
	if (!('setDefaultCACertificates' in tls)) return
	const certificates = [...tls.getCACertificates('default'), ...tls.getCACertificates('system')]
	// Most certificates are in both lists. They are only kept once, because each takes memory. `trim` removes the line
	// break at the end, which only one of the lists has.
	tls.setDefaultCACertificates([...new Set(certificates.map((certificate) => certificate.trim()))])
}
