/*
 * Decides from a node's material and its model's limits which kind of film is ordered, and with
 * which files. The cases are tried in a fixed order: mixed references, chosen frames, two pictures
 * that must be frames, then plain pictures or text.
 */
import { definedOnly, textOf, unique } from '#shared'
import { offerOf, offerTaking } from '../offers'
import { findRunner, picturesFor, type Wish } from './wish'

export interface FilmReferences {
	mode: 't2v' | 'i2v' | 'flf' | 'mref'
	refAssetUrls?: string[]
	refVideoAssetUrls?: string[]
	refAudioAssetUrls?: string[]
	imageAssetUrl?: string
	lastImageAssetUrl?: string
}

/**
 * Gives `undefined` instead of an empty list, so callers can test the result directly. A limit of
 * 0 drops the whole list.
 */
const someOf = (urls: string[], most: number): string[] | undefined =>
	urls.length > 0 && most > 0 ? urls.slice(0, most) : undefined

/** Chooses what the film is made from: references, a first and a last frame, pictures, or text alone. */
export function filmReferences({ node, material, runners }: Wish): FilmReferences {
	const { data = {} } = node
	const { own, images, look } = material
	const animator = findRunner(node, 'image-to-video', runners)
	const most = picturesFor(animator, 'Video')
	const { videos, audios } = offerTaking(animator, 'Video', 'references').references
	const pictures = unique([...own, ...images])
	const refVideoAssetUrls = someOf(unique(material.videos), videos)
	const refAudioAssetUrls = someOf(unique(material.audios), audios)
	// Videos or sounds that the model can't take are already `undefined` here, so they don't force
	// this mode.
	if (refVideoAssetUrls || refAudioAssetUrls || (data.allRefs === true && pictures.length > 0)) {
		const refAssetUrls = someOf(unique([...pictures, ...(look?.pictures ?? [])]), most)
		return definedOnly({ mode: 'mref' as const, refAssetUrls, refVideoAssetUrls, refAudioAssetUrls })
	}
	// Without a stored last frame, the second distinct picture of `images` is used.
	const [firstFrame, nextFrame] = unique(images)
	const lastFrame = textOf(data.lastAssetUrl) ?? textOf(data.lastImageAssetUrl) ?? nextFrame
	if (data.flf && firstFrame && lastFrame)
		return { mode: 'flf', imageAssetUrl: firstFrame, lastImageAssetUrl: lastFrame }
	const [first, last, ...others] = pictures
	const { takes } = offerOf(animator.type, animator.modelId, 'Video')
	// Applies to exactly two pictures.
	if (last && others.length === 0 && takes.includes('frames') && !takes.includes('references'))
		return { mode: 'flf', imageAssetUrl: first, lastImageAssetUrl: last }
	// The pictures of a style are left out, because one of them could become a frame.
	const refAssetUrls = someOf(pictures, most)
	return refAssetUrls ? { mode: 'i2v', refAssetUrls } : { mode: 't2v' }
}
