/** A single red point. */
const PICTURE = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg=='

/**
 * Takes no notice of what is asked for: each call decodes the same picture into fresh bytes.
 */
const paint = () => ({
	generate: async () => ({ bytes: new Uint8Array(Buffer.from(PICTURE, 'base64')), mimeType: 'image/png' }),
})

exports.providers = { atelier: { image: paint } }
