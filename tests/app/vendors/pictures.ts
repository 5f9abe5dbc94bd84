/**
 * Holds one small picture as PNG and as WebP, decoded from base64 into byte arrays at load time.
 */
const bytes = (base64: string) => new Uint8Array(Buffer.from(base64, 'base64'))

/** An orange picture of 4 × 3 pixels. */
export const PICTURE = {
	png: bytes(
		'iVBORw0KGgoAAAANSUhEUgAAAAQAAAADCAMAAACDKl70AAAAA1BMVEXMiES9JMU0AAAACXBIWXMAAAPoAAAD6AG1e1JrAAAAC0lEQVQI12NgQAEAAA8AAS0uh5oAAAAASUVORK5CYII=',
	),
	webp: bytes('UklGRh4AAABXRUJQVlA4TBEAAAAvA4AAAAdQxDKXqP+BiOh/AAA='),
}
