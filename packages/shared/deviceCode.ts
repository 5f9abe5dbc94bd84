/** A device code names one sign-in: 32 random bytes in hexadecimal. */
export const isDeviceCode = (value: unknown): value is string =>
	typeof value === 'string' && /^[0-9a-f]{64}$/i.test(value)

/** The short code that the user compares between the app and the browser, such as 0A1B-2C3D. */
export function formatDeviceCode(code: string): string {
	if (!isDeviceCode(code)) return ''
	const short = code.slice(0, 8).toUpperCase()
	return `${short.slice(0, 4)}-${short.slice(4)}`
}
