import { CODE_HOST } from '#shared'

/**
 * Resolves an address in a README. `blob` leads to the page that shows a file of the repository, `raw` to the file
 * itself.
 */
export function resolveInRepo(repo: string, address: string, as: 'blob' | 'raw'): string {
	if (address.startsWith('#')) return `${CODE_HOST}/${repo}${address}`
	const isOfRepo = !address.startsWith('//') && !URL.canParse(address)
	const base = `${CODE_HOST}/${repo}/${as}/HEAD/`
	const path = isOfRepo ? address.replace(/^\/+/, '') : address
	const url = URL.canParse(path, base) ? new URL(path, base).href : ''
	// An image needs the file itself, not the page that shows the file.
	return as === 'raw' ? url.replace(/^(https:\/\/github\.com\/[^/]+\/[^/]+)\/blob\//, '$1/raw/') : url
}
