/**
 * Has a service on this computer draw a picture. The service must answer `GET http://127.0.0.1:8000/?prompt=…`, or the
 * same at the address in the plugin's settings, with a PNG, JPEG or WebP file.
 *
 * `this.settings` reads what the user has entered in the plugin's settings. An arrow function has no `this` of its own,
 * so write a `function`.
 */
async function draw(prompt) {
	const address = (await this.settings.get('address')) || 'http://127.0.0.1:8000'
	const key = await this.settings.getSecret('key')
	const response = await fetch(`${address}?${new URLSearchParams({ prompt })}`, {
		headers: key ? { authorization: `Bearer ${key}` } : {},
	})
	if (!response.ok) throw new Error(`${address} has answered ${response.status}: ${await response.text()}`)
	return { bytes: new Uint8Array(await response.arrayBuffer()), mimeType: response.headers.get('content-type') }
}

/** `app.system.exec('service.js', prompt)` calls this function. */
exports.default = draw

/**
 * A vendor named `minidemo`, which the user can pick to make pictures. With `makesSingles`, the app calls
 * `generate` once for each picture that the user wants.
 *
 * If a vendor also writes texts, add this beside `image`:
 * `text: (context) => ({ generate: async ({ prompt }) => ({ text: '…' }) })`
 */
exports.providers = {
	minidemo: {
		image: (context) => ({
			makesSingles: true,
			generate: ({ prompt }) => draw.call(context, prompt),
		}),
	},
}
