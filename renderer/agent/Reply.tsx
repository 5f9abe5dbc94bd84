import type { Components } from 'streamdown/core'
import { ASSET_SCHEMES, isAssetUrl } from '#shared'
import { cleanText, Link, plainElements, RichText } from '../core/richText/richText'

/**
 * Loads only the app's own pictures, and shows others as links. A server learns the address of each picture that is
 * loaded from it, and an agent could put what it has read into that address.
 */
const Picture: Components['img'] = ({ src, alt }) => {
	const url = typeof src === 'string' ? src : ''
	return isAssetUrl(url) ? <img src={url} alt={alt} /> : <Link href={url}>{alt || url}</Link>
}

const components: Components = { ...plainElements, img: Picture }
const rehypePlugins = cleanText(ASSET_SCHEMES)

/** An agent's text, also while it arrives. Blocks of it that don't change aren't rendered again. */
export const Reply = ({ text, isAnimating }: { text: string; isAnimating: boolean }) => (
	<RichText mode="streaming" isAnimating={isAnimating} components={components} rehypePlugins={rehypePlugins}>
		{text}
	</RichText>
)
