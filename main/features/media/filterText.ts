/** Writes a path so that a filter graph of ffmpeg takes it as it is: the graph reads quotes, then the filter its own. */
export function filterText(path: string): string {
	const forFilter = path.replaceAll('\\', '/').replace(/[':]/g, '\\$&')
	return `'${forFilter.replaceAll("'", "'\\''")}'`
}
