export const EXTERNAL_URL_REFUSED =
	'Only http:// and https:// URLs can be opened externally — file://, smb:// and custom schemes are not allowed.'

/** May this address be handed to the system's browser? */
export const isOpenableExternalUrl = (url: string): boolean =>
	URL.canParse(url) && ['http:', 'https:'].includes(new URL(url).protocol)
