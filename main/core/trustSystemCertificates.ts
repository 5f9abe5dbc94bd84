import tls from 'node:tls'

/**
 * Makes all requests trust the certificates that the system trusts. Offices that read all traffic add their own there.
 * Node.js can do this from 22.19 and 24.5 on.
 */
export function trustSystemCertificates(): void {
	const certificates = (['default', 'system'] as const).flatMap((store) => tls.getCACertificates?.(store) ?? [])
	tls.setDefaultCACertificates?.(certificates)
}
