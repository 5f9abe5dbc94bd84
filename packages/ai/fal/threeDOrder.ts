import { Failure, reason } from '#shared'
import type { ThreeDRequest } from '../contract'

interface Family {
	models: RegExp
	/** The field that holds the reference picture. */
	picture(url: string): object
	/** The longest prompt that the models accept, in `unit`. */
	longest: number
	unit: 'bytes' | 'characters'
	/** Fields that are part of every order. */
	settings?: object
}

const plain = (image_url: string) => ({ image_url })
const hunyuan = (input_image_url: string) => ({ input_image_url })

/** The vendor's models come from many makers, and each has names and limits of its own. */
const FAMILIES: Family[] = [
	{ models: /hunyuan.*\/rapid\//, picture: hunyuan, longest: 200, unit: 'characters' },
	{ models: /hunyuan/, picture: hunyuan, longest: 1024, unit: 'bytes' },
	{ models: /rodin/, picture: (url) => ({ image_urls: [url] }), longest: 1024, unit: 'characters' },
	{ models: /meshy/, picture: plain, longest: 600, unit: 'characters' },
	// Without `face_limit` a Tripo model can have 1.5 million triangles, which many computers show slowly.
	{ models: /tripo/, picture: plain, longest: Infinity, unit: 'characters', settings: { face_limit: 100_000 } },
]
const OTHER: Family = { models: /./, picture: plain, longest: Infinity, unit: 'characters' }

export function falThreeDOrder(modelId: string, { prompt, refImageUrl, typedPrompt }: ThreeDRequest): object {
	const family = FAMILIES.find(({ models }) => models.test(modelId)) ?? OTHER
	if (refImageUrl) return { ...family.picture(refImageUrl), ...family.settings }
	const lengthOf = (text: string) => (family.unit === 'bytes' ? Buffer.byteLength(text) : text.length)
	const length = lengthOf(prompt)
	if (length > family.longest) {
		if (typedPrompt && lengthOf(typedPrompt) <= family.longest)
			throw new Failure(reason('skillsTooLong', { model: modelId }))
		const limit = Math.floor((family.longest * prompt.length) / length)
		throw new Failure(reason('promptTooLong', { model: modelId, limit }))
	}
	return { prompt, ...family.settings }
}
