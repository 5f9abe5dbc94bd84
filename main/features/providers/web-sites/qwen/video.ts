/*
 * Orders films from the video tab of Qwen's studio by working its page in a signed-in account.
 * `submit` refuses unsuitable requests before any account is used, then sets the page's controls,
 * lists the films already there and sends the prompt. That list goes into the task's id with the
 * account and the page's address. `poll` and `fetchResult` read it back and look for a film that
 * isn't in it, so nothing has to be kept in memory between the calls.
 */
import { type AdapterFactory, type AsyncMediaAdapter, TemporaryError, type VideoRequest } from '#ai'
import { Failure, pixelSizeOf, reason } from '#shared'
import { markAccountVerified } from '../../sessions/accounts'
import { runPageTask } from '../../sessions/pageTasks'
import { checkChosen } from '../checkChosen'
import { chooseMedia } from '../chooseMedia'
import { downloadResult } from '../media'
import { nextLength } from '../nextLength'
import { bareAddress } from '../pictures'
import { fail, sendOrder, untilComposer } from '../sendOrder'
import { notFollowed, orderFromSite } from '../siteOrder'
import { siteOf } from '../sites'
import { readTaskId, toTaskId } from '../taskIds'
import {
	pressGenerate,
	refuseWhileMaking,
	removeStudioReferences,
	type StudioPage,
	type StudioTools,
	selectStudioModel,
	selectStudioParam,
	studioTools,
	studioUrl,
	uploadStudioReferences,
	withQwenReferences,
} from './studioPage'

const MODELS = new Map([
	['wan-3.0-prime', 'Wan 3.0 Prime'],
	['wan-3.0', 'Wan 3.0'],
	['happyhorse-1.1', 'HappyHorse 1.1'],
])
const SECTIONS = ['分辨率', '比例', '生成时长', '智能配音']
const RATIOS = ['9:16', '4:3', '1:1', '3:4', '16:9']
const SECONDS = [2, 10, 15, 20, 30]
const RESOLUTIONS = [480, 720, 1080]
const FRAMES = '首尾帧生成'
const REFERENCES = '多参考生成'

interface Known {
	/** The films that the studio showed before the order, by address without query. */
	films: string[]
}

/** "1280x720" and "720p" are both "720P". */
function resolutionOf(size = ''): string | undefined {
	// A text that fits neither form becomes `NaN`, which isn't in the list. So "1440p" gives
	// `undefined`, as a missing size does, and the caller leaves the page's resolution alone.
	const lines = pixelSizeOf(size)?.lines ?? Number(/^(\d+)p$/i.exec(size)?.[1])
	return RESOLUTIONS.includes(lines) ? `${lines}P` : undefined
}

/** The addresses of all films in the page's order, so the newest film is first. */
const readFilms = ({ showNewest, mediaOf }: StudioTools): string[] => {
	showNewest()
	return mediaOf('video, source')
}

/** Films by the video tab of the site's studio. */
export const createQwenVideoBackend: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, modelId) => {
	const { studio = '', mediaHosts } = siteOf('qwen-web', context.baseURL)
	const tab = studioUrl(studio, 'video')

	/** The address of this order's film, if the studio shows it. Of several new films, the oldest is this order's. */
	const findFilm = async (page: StudioPage, { films = [] }: Partial<Known>): Promise<string | undefined> => {
		// Compared without the query, as `submit` stored them, so a film whose query has changed
		// still counts as known. The addresses returned keep their query for the download. If the
		// id holds no list, every film counts as new.
		const fresh = (await page.run(readFilms)).filter((url) => !films.includes(bareAddress(url)))
		return chooseMedia('qwen', fresh, mediaHosts.film)
	}

	return {
		waitsItsTurn: true,

		submit: async (request, options) => {
			const { prompt, ratio, durationSec, size, audio, firstFrameImage, lastFrameImage, referenceImages = [] } = request
			const frames = [firstFrameImage, lastFrameImage].filter((frame) => frame !== undefined)
			// The two kinds of pictures need different modes of the studio, and only one mode can
			// be chosen.
			if (frames.length > 0 && referenceImages.length > 0) throw new Failure(reason('qwenMixedPictures'))
			if (ratio && !RATIOS.includes(ratio))
				throw new Failure(reason('qwenFilmRatio', { ratio, ratios: RATIOS.join(' / ') }))
			// Without a length, or with 0, this stays falsy: the check below is skipped and the
			// page keeps its own length.
			const seconds = durationSec && nextLength(durationSec, SECONDS)
			if (durationSec && !seconds)
				throw new Failure(
					reason('qwenFilmLength', { seconds: durationSec, lengths: SECONDS.map((s) => `${s}s`).join(' / ') }),
				)

			// All attempts run inside this callback, so a second account uploads the same files.
			// Only one of the two lists can have entries here, so `paths` belongs either to the
			// frames or to the references.
			return await withQwenReferences([...frames, ...referenceImages], (paths) =>
				orderFromSite({
					context,
					options,
					site: 'Qwen',
					media: 'video',
					url: tab,
					tools: studioTools,
					parked: reason('siteNoAccount', { site: 'Qwen' }),
					// May run again with another account. An error before the prompt is sent makes
					// `orderFromSite` pass over this account, so the steps must not rely on what
					// an earlier run has set.
					work: async (page, sending) => {
						await untilComposer(page, 'Qwen studio')
						await refuseWhileMaking(page)
						const model = MODELS.get(modelId)
						if (model) await selectStudioModel(page, [...MODELS.values()], model)
						if (frames.length > 0) await selectVideoMode(page, FRAMES)
						// Done even for an order without pictures, because those of an earlier
						// order could still be there. It must come before the uploads.
						await removeStudioReferences(page)
						if (frames.length > 0) {
							// Built in the order of `frames`, so the indexes match: with only a
							// last frame, `places` is ['尾帧'] and `paths[0]` is its file.
							const places = [firstFrameImage && '首帧', lastFrameImage && '尾帧'].filter(Boolean) as string[]
							for (const [index, place] of places.entries()) await uploadFrameImage(page, place, paths[index]!)
						} else if (referenceImages.length > 0) {
							await selectVideoMode(page, REFERENCES)
							await uploadStudioReferences(page, paths)
						}
						// The length is set first, because that leaves a popover open, which `selectStudioParam` closes.
						if (seconds) await setVideoDuration(page, seconds)
						// `resolution` goes before `size`, which also steps in if the first isn't
						// offered: "1440p" with "1280x720" gives "720P".
						const resolution = resolutionOf(request.resolution) ?? resolutionOf(size)
						if (resolution) await selectStudioParam(page, SECTIONS, '分辨率', resolution)
						if (ratio) await selectStudioParam(page, SECTIONS, '比例', ratio)
						// `false` turns the sound off explicitly; only `undefined` leaves the
						// control as it is.
						if (audio !== undefined) await selectStudioParam(page, SECTIONS, '智能配音', audio ? '开' : '关')
						// Must be read before the order is sent. A film of this order that got
						// into the list would never be found.
						const films = (await page.run(readFilms)).map(bareAddress)
						// Checked again, because the uploads and controls above take time in which
						// the page may have changed.
						await refuseWhileMaking(page)
						await sendOrder(page, { name: 'Qwen studio', text: prompt, sending, press: () => pressGenerate(page) })
						return { vendorTaskId: toTaskId({ accountId: page.accountId, place: page.url, known: { films } }) }
					},
				}),
			)
		},

		poll: async (vendorTaskId, { signal, hold } = {}) => {
			const { accountId, place, known } = readTaskId<Known>(vendorTaskId, context.providerId)
			try {
				return await runPageTask({
					accountId,
					url: place || tab,
					tools: studioTools,
					signal,
					hold,
					work: async (page) => {
						await untilComposer(page, 'Qwen studio')
						// Three looks with 800 ms after each, as films may appear later than the
						// editor. After about 2.4 s the page is given back and the order counts as
						// running.
						for (let read = 0; read < 3; read++) {
							if (await findFilm(page, known)) return { status: 'succeeded' }
							await page.pause(800)
						}
						return { status: 'running' }
					},
				})
			} catch (error) {
				// An error while looking says nothing about the film itself, so it is reported as
				// temporary and the order isn't given up.
				return await notFollowed({ site: 'Qwen', accountId }, error, signal)
			}
		},

		fetchResult: async (vendorTaskId, { signal, hold } = {}) => {
			const { accountId, place, known } = readTaskId<Known>(vendorTaskId, context.providerId)
			const url = await runPageTask({
				accountId,
				url: place || tab,
				tools: studioTools,
				signal,
				hold,
				work: (page) => findFilm(page, known),
			})
			// Temporary, because the film may only be missing from the page at this moment.
			if (!url) throw new TemporaryError(reason('siteShowsNothing', { site: 'Qwen', text: '' }))
			await markAccountVerified(accountId)
			return await downloadResult({ accountId, site: 'Qwen', kind: 'video', url, referrer: studio }, { signal, hold })
		},
	}
}

async function selectVideoMode(page: StudioPage, mode: string): Promise<void> {
	// The function runs in the page and can't see this module's constants, so they are passed as
	// arguments.
	const chosen = await page.run(
		({ choose, textOf }, modes, mode) => {
			// The control shows the current mode, so it is found by either label. It is looked up
			// anew each time, as its text changes with the choice.
			const findControl = () =>
				[...document.querySelectorAll('[role="button"][aria-haspopup="menu"]')].find((menu) =>
					modes.includes(textOf(menu)),
				)
			return choose(mode, {
				control: findControl,
				option: () => [...document.querySelectorAll('[role="menuitem"]')].find((item) => textOf(item) === mode),
				shows: () => [textOf(findControl())],
			})
		},
		[FRAMES, REFERENCES],
		mode,
	)
	if (!checkChosen(chosen, 'Qwen studio', 'video mode', mode))
		await fail(page, "Qwen studio's video mode control was not available")
}

async function uploadFrameImage(page: StudioPage, frame: string, path: string): Promise<void> {
	// An expression for the page to evaluate, with the label quoted by `JSON.stringify`. `find`
	// takes the first match in document order, which is the outermost `div` with just this text.
	const slot = `[...document.querySelectorAll('div')].find((slot) => slot.textContent.trim() === ${JSON.stringify(frame)})`
	await page
		.setFiles(`${slot}?.querySelector('input[type="file"]')`, [path])
		.catch(() => fail(page, `Qwen studio's ${frame} slot was not available`))
	// A preview picture in the slot is the sign that the upload went through.
	const isTaken = await page.until(60_000, ({ frameSlot }, frame) => frameSlot(frame)?.querySelector('img'), frame)
	if (!isTaken) await fail(page, `Qwen studio did not accept the ${frame} reference image`)
}

async function setVideoDuration(page: StudioPage, seconds: number): Promise<void> {
	const outcome = await page.run(async ({ click, sleep, paramControl }, seconds) => {
		const findSlider = () => document.querySelector<HTMLInputElement>('input[class*="durationSliderInput"]')
		const control = paramControl()
		if (!findSlider() && control) click(control)
		// Waits up to 4.8 s (12 times 400 ms) for the slider. Without a control there is nothing
		// to wait for, and 'missing' is returned at once.
		for (let look = 0; look < 12 && control && !findSlider(); look++) await sleep(400)
		const slider = findSlider()
		if (!slider) return 'missing'
		if (Number(slider.value) === seconds) return 'set'
		// The prototype's setter is used, because the page ignores changes made through the input's own one.
		Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(slider, String(seconds))
		for (const type of ['input', 'change']) slider.dispatchEvent(new Event(type, { bubbles: true }))
		await sleep(700)
		// Read back after a pause, because the page may reset a value that it doesn't accept.
		return Number(slider.value) === seconds ? 'set' : 'unchanged'
	}, seconds)
	if (outcome === 'missing') await fail(page, "Qwen studio's video parameter bar was not available")
	if (outcome === 'unchanged') throw new Error(`Qwen studio did not switch its 生成时长 control to ${seconds}s`)
}
