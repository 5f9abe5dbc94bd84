import { boardOf, type SeededBoard, seededRandom } from './seededBoard'

const TEXT = '# Night rain\n\nA courier walks **toward** the city.\n\n- Wide: the street\n- Close: her hands'

/** How many nodes of each kind the board has, and what they contain. The benchmark serves the files. */
const KINDS = [
	{ count: 300, type: 'image', data: (index: number) => ({ imageUrl: `/media/${index}.jpg` }) },
	{ count: 40, type: 'video', data: (index: number) => ({ videoUrl: `/media/film.mp4?${index}` }) },
	{ count: 40, type: 'audio', data: (index: number) => ({ audioUrl: `/media/sound.mp3?${index}` }) },
	{ count: 10, type: 'model3d', data: (index: number) => ({ modelUrl: `/media/card.gltf?${index}` }) },
	{ count: 60, type: 'prompt', data: () => ({ text: TEXT, mode: 'display' }) },
	{ count: 20, type: 'image', data: (index: number) => ({ status: 'active', jobId: `job-${index}` }) },
]

/** A film maker's board: pictures, films, sounds, models, texts and generations under way, all mixed. */
export function mediaBoard(): SeededBoard {
	const random = seededRandom(1)
	const contents = KINDS.flatMap(({ count, type, data }) =>
		Array.from({ length: count }, (_, index) => ({
			place: random(),
			content: { type, data: data(index), width: 320, height: 213 },
		})),
	)
	contents.sort((a, b) => a.place - b.place)
	return boardOf(
		contents.map(({ content }) => content),
		random,
	)
}
