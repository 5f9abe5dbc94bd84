import { nodeById, nodeElements } from '../../canvas/store'
import { kindOfType } from '../kinds/nodeKinds'

const ARRIVAL_MS = 200
const PATIENCE_MS = 5000

/**
 * Puts a file into a node with a transition. A copy of the node's old contents covers the new ones until these have
 * loaded. Then the card changes to its new size while the copy fades out.
 */
export async function arrive(nodeId: string, put: () => Promise<void>): Promise<void> {
	const card = nodeElements.get(nodeId)
	// Only nodes with pictures and films get a transition. A copy of other nodes would lack typed text and scroll
	// positions.
	if (!card || !kindOfType(nodeById(nodeId)?.type ?? '').isShapedByRatio) return await put()

	const { width, height } = getComputedStyle(card)
	const before = { width, height }
	const past = document.createElement('div')
	past.className = 'node-past'
	past.inert = true
	past.append(
		...[...card.querySelectorAll(':scope > :is(.node-gen-halo, .node-box)')].map((part) => part.cloneNode(true)),
	)
	const films = filesIn(card).filter((file) => file instanceof HTMLVideoElement)
	for (const [index, film] of past.querySelectorAll('video').entries()) {
		// The copy of a playing film would start again from the beginning, with sound.
		film.autoplay = false
		film.currentTime = films[index]?.currentTime ?? 0
	}
	card.append(past)
	const hold = card.animate([before], { fill: 'forwards' })
	try {
		await put()
		await loaded(card)
	} finally {
		hold.cancel()
		const timing = arrivalTiming()
		card.animate([before, {}], timing)
		// The files fill the card while it changes its aspect ratio. Otherwise there would be bars beside them.
		for (const file of filesIn(card)) file.animate({ objectFit: ['cover', 'cover'] }, timing)
		past.animate({ opacity: 0 }, timing).onfinish = () => past.remove()
	}
}

/** Shows a new node once what was put into it has loaded. */
export async function appear(nodeId: string, put: () => Promise<void>): Promise<void> {
	// After this the new node is in the document, but the browser hasn't painted it yet.
	await null
	const card = nodeElements.get(nodeId)
	if (!card) return await put()
	const hold = card.animate({ opacity: [0, 0] }, { fill: 'forwards' })
	try {
		await put()
		await loaded(card)
	} finally {
		hold.cancel()
		card.animate({ opacity: [0, 1] }, arrivalTiming())
	}
}

const arrivalTiming = () => {
	const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches
	return { duration: isStill ? 0 : ARRIVAL_MS, easing: 'ease-out' }
}

const filesIn = (card: HTMLElement) => [
	...card.querySelectorAll<HTMLImageElement | HTMLVideoElement>(':scope > .node-box :is(img, video)'),
]

/** Waits until each file in the card has loaded or failed, but no longer than `PATIENCE_MS`. */
async function loaded(card: HTMLElement): Promise<void> {
	const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE_MS))
	await Promise.race([Promise.allSettled(filesIn(card).map(firstFrame)), patience])
}

const firstFrame = (file: HTMLImageElement | HTMLVideoElement): Promise<unknown> => {
	if (file instanceof HTMLImageElement) return file.decode()
	if (file.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) return Promise.resolve()
	return new Promise((resolve) => {
		file.onloadeddata = resolve
		file.addEventListener('error', resolve)
	})
}
