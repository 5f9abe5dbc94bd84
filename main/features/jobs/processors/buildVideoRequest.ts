/*
 * Turns a video job's loose input into the request that adapters take. It first collects every
 * distinct image, then reads and signs them side by side, and finally looks each one up again by
 * its reference to fill the frame and reference fields. Fields without a value are mostly left out
 * or `undefined`. The reader and the signer are parameters, so other ones can stand in for them.
 */
import type { FilmOutput, VideoRequest } from '#ai'
import { Failure, reason } from '#shared'
import { ifSoonSigned, signGenerationRefs } from '../../assets/generationRefs'
import { readPictureForVendor } from '../../assets/pictureForVendor'
import { filledText, type JobInput, numberOf, textsOf } from '../jobInput'

/** Adapters get images as bytes, and if possible also as public URLs. Videos and sounds only come as URLs. */
export async function buildVideoRequest(
	input: JobInput,
	readAsset: typeof readPictureForVendor = readPictureForVendor,
	signReferences: typeof signGenerationRefs = signGenerationRefs,
): Promise<VideoRequest> {
	const firstFrame = filledText(input.imageAssetUrl)
	const lastFrame = filledText(input.lastImageAssetUrl)
	const references = textsOf(input.refAssetUrls)
	// Duplicates count here but are read and signed only once: a first frame `first` with the
	// references `local` and `first` gives two reads, each told of 3 images.
	const sent = [firstFrame, lastFrame, ...references].filter((image) => image !== undefined)
	const images = [...new Set(sent)]
	const [assets, urls, referenceVideoUrls, referenceAudioUrls] = await Promise.all([
		Promise.all(images.map((image) => readAsset(image, sent.length))),
		ifSoonSigned(signReferences(images)),
		signReferences(textsOf(input.refVideoAssetUrls)),
		signReferences(textsOf(input.refAudioAssetUrls)),
	])
	// The casts to `string[]` below rely on this check, which leaves no `undefined` in either
	// list.
	assertPublic([...referenceVideoUrls, ...referenceAudioUrls])
	const bytesByImage = new Map(images.map((image, index) => [image, assets[index]?.bytes]))
	// An unfit image keeps its bytes but loses its URL, so only the bytes go out.
	const urlByImage = new Map(images.map((image, index) => [image, assets[index]?.isUnfit ? undefined : urls[index]]))
	// Images without a URL stay as `undefined`, so each URL keeps the position of its reference.
	const referenceUrls = references.map((image) => urlByImage.get(image))
	const inlineFrame = filledText(input.firstFrameImage)
	const output: FilmOutput = {
		durationSec: numberOf(input.durationSec),
		resolution: filledText(input.resolution),
		ratio: filledText(input.ratio),
		audio: typeof input.audio === 'boolean' ? input.audio : undefined,
	}

	return {
		prompt: String(input.prompt ?? ''),
		mode: input.mode as VideoRequest['mode'],
		size: filledText(input.size),
		...output,
		...(firstFrame && {
			firstFrameImage: bytesByImage.get(firstFrame),
			firstFrameImageUrl: urlByImage.get(firstFrame),
		}),
		...(!firstFrame && inlineFrame && { firstFrameImage: Buffer.from(inlineFrame, 'base64') }),
		...(lastFrame && { lastFrameImage: bytesByImage.get(lastFrame), lastFrameImageUrl: urlByImage.get(lastFrame) }),
		...(references.length > 0 && { referenceImages: references.flatMap((image) => bytesByImage.get(image) ?? []) }),
		...(referenceUrls.some(Boolean) && { referenceImageUrls: referenceUrls }),
		...(referenceVideoUrls.length > 0 && { referenceVideoUrls: referenceVideoUrls as string[] }),
		...(referenceAudioUrls.length > 0 && { referenceAudioUrls: referenceAudioUrls as string[] }),
	}
}

function assertPublic(urls: (string | undefined)[]): void {
	const count = urls.filter((url) => !url).length
	if (count > 0) throw new Failure(reason('referencesNotPublic', { count }))
}
