import { CODE_HOST } from '#shared'

/** Where an address of a README leads: a page that shows a file of its repository is `blob`, the file itself `raw`. */
export function resolveInRepo(repo: string, address: string, as: 'blob' | 'raw'): string {
	if (address.startsWith('#')) return `${CODE_HOST}/${repo}${address}`
	const isOfRepo = !address.startsWith('//') && !URL.canParse(address)
	const base = `${CODE_HOST}/${repo}/${as}/HEAD/`
	const path = isOfRepo ? address.replace(/^\/+/, '') : address
	const url = URL.canParse(path, base) ? new URL(path, base).href : ''
	// As a picture, the page of a file shows nothing.
	return as === 'raw' ? url.replace(/^(https:\/\/github\.com\/[^/]+\/[^/]+)\/blob\//, '$1/raw/') : url
}
