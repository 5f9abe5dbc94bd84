/**
 * Quotes a path for a filter graph of ffmpeg. The path is escaped twice, because the graph and the filter both read it.
 */
export function quoteForFilter(path: string): string {
	const forFilter = path.replaceAll('\\', '/').replace(/[':]/g, '\\$&')
	return `'${forFilter.replaceAll("'", "'\\''")}'`
}
