import tls from 'node:tls'

/**
 * Makes all requests trust the certificates that the system trusts. Offices that read all traffic add their own there.
 * Node.js can do this from 22.19 and 24.5 on.
 */
export function trustSystemCertificates(): void {
	if (!('setDefaultCACertificates' in tls)) return
	const certificates = [...tls.getCACertificates('default'), ...tls.getCACertificates('system')]
	// Most certificates are in both lists, and each takes memory. Only their last line ends differ.
	tls.setDefaultCACertificates([...new Set(certificates.map((certificate) => certificate.trim()))])
}
