/**
 * Asks a service on this computer, which is to answer `GET http://127.0.0.1:8000/?prompt=…` with a PNG, JPEG or WebP.
 *
 * `this.settings` is what people have set in the plugin. Only a `function` has a `this`; an arrow function has none.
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

/** What `app.system.exec('service.js', prompt)` calls. */
exports.default = draw

/**
 * A vendor by the name of `minidemo`: people can pick it wherever the app makes pictures. As it `makesSingles`, it is
 * called once for each picture that they want.
 *
 * One that writes has `text: (context) => ({ generate: async ({ prompt }) => ({ text: '…' }) })` beside `image`.
 */
exports.providers = {
	minidemo: {
		image: (context) => ({
			makesSingles: true,
			generate: ({ prompt }) => draw.call(context, prompt),
		}),
	},
}
