/*
 * Prepares a post's media for the page: one function lists their addresses, the other builds the
 * adapter's input, with each address replaced by what `urlFor` returns for it.
 */
import type { PublishData, PublishMedia, PublishRequest } from '#shared'
import type { AssetServer } from './assetServer'

/** The input of the function that runs in a platform's page. The URLs of the media are ones that this page can read. */
export interface AdapterPayload {
	platforms: []
	data:
		| (Omit<Extract<PublishData, { kind: 'video' }>, 'kind'> & { images?: never })
		| (Omit<Extract<PublishData, { kind: 'dynamic' }>, 'kind'> & { videos: [] })
}

const mediaOf = (data: PublishData): PublishMedia[] =>
	data.kind === 'video' ? [data.video, ...(data.cover ? [data.cover] : [])] : data.images

/**
 * Drops empty addresses and repeated ones. A video `a` with the cover `a` gives `[a]`.
 */
export const collectRunAssetUrls = ({ data }: Pick<PublishRequest, 'data'>): string[] => [
	...new Set(
		mediaOf(data)
			.map(({ url }) => url)
			.filter(Boolean),
	),
]

export function buildAdapterPayload(
	{ data }: Pick<PublishRequest, 'data'>,
	{ urlFor }: Pick<AssetServer, 'urlFor'>,
): AdapterPayload {
	// Copies the media, so the request keeps its own addresses.
	const served = (media: PublishMedia) => ({ ...media, url: urlFor(media.url) })
	if (data.kind === 'dynamic') {
		const { kind: _, images, ...texts } = data
		return { platforms: [], data: { ...texts, images: images.map(served), videos: [] } }
	}
	// `cover` is left out entirely if there is none, rather than set to `undefined`.
	const { kind: _, video, cover, ...texts } = data
	return { platforms: [], data: { ...texts, video: served(video), ...(cover && { cover: served(cover) }) } }
}
