/**
 * Downloads a blob by clicking a temporary link, whose object URL is released right after the
 * click.
 */
export function offerDownload(fileName: string, content: Blob): void {
	const url = URL.createObjectURL(content)
	followDownloadLink(fileName, url)
	URL.revokeObjectURL(url)
}

export function followDownloadLink(fileName: string, href: string): void {
	const link = document.createElement('a')
	link.download = fileName
	link.href = href
	link.click()
}
