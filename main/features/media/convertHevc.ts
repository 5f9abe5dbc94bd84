import { fewAtOnce } from '#shared'
import { throwIfEnded } from '../../core/programs'
import type { FilmConverter } from '../jobs/convertFetched'
import { makeMedia } from './makeMedia'

const LONGEST_MS = 5 * 60_000

/** Converts one film at a time, because ffmpeg uses the whole processor for it. */
const inTurn = fewAtOnce(1)

/** Makes an H.264 copy of an H.265 film with little loss of quality. Resolves to `undefined` if that fails. */
export const convertHevc: FilmConverter = (path, signal) =>
	inTurn(async () => {
		const argsFor = async (output: string) => [
			// Without `-f`, ffmpeg would also read a list that names other files on this computer.
			...['-y', '-f', 'mp4', '-i', path, '-map', '0:v:0', '-map', '0:a:0?', '-c:v', 'libx264', '-crf', '17'],
			...['-pix_fmt', 'yuv420p', '-c:a', 'copy', '-movflags', '+faststart', output],
		]
		const ending = AbortSignal.any([signal, AbortSignal.timeout(LONGEST_MS)])
		try {
			return await makeMedia({ mediaType: 'video', prefix: 'vellora-hevc-', argsFor }, ending)
		} catch (error) {
			throwIfEnded(signal)
			console.error(`[media] ${path} stays in H.265:`, error)
			return undefined
		}
	})
