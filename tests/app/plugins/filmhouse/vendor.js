/**
 * Orders a film, polls it by the name the vendor gave, and downloads it, while ask.js throws on
 * any answer that isn't ok. Video and lip sync share this code, because JSON.stringify drops the
 * fields that an order lacks.
 */
const ask = require('./ask.js')

const films = (context) => ({
	async submit({ prompt, refMedia, audio }) {
		const { film } = await (await ask(context, '/films', { prompt, refMedia, audio })).json()
		return { vendorTaskId: film }
	},
	async poll(film) {
		const { isDone } = await (await ask(context, `/films/${film}`)).json()
		return { status: isDone ? 'succeeded' : 'running' }
	},
	async fetchResult(film) {
		const response = await ask(context, `/films/${film}.mp4`)
		return { bytes: new Uint8Array(await response.arrayBuffer()), mimeType: 'video/mp4' }
	},
})

exports.providers = { filmhouse: { video: films, lipsync: films } }
exports.jobs = [{ type: 'filmhouse_film', modality: 'video', task: 'text-to-video' }]
