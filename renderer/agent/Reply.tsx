import type { Components } from 'streamdown/core'
import { ASSET_SCHEMES, isAssetUrl } from '#shared'
import { cleanText, Link, plainElements, RichText } from '../core/richText/richText'

/** Loading a picture from the web tells its address, and an agent can write there what it has read. */
const Picture: Components['img'] = ({ src, alt }) => {
	const url = typeof src === 'string' ? src : ''
	return isAssetUrl(url) ? <img src={url} alt={alt} /> : <Link href={url}>{alt || url}</Link>
}

const components: Components = { ...plainElements, img: Picture }
const rehypePlugins = cleanText(ASSET_SCHEMES)

/** What an agent writes, as it comes: only the block that grows is read anew. */
export const Reply = ({ text, isAnimating }: { text: string; isAnimating: boolean }) => (
	<RichText mode="streaming" isAnimating={isAnimating} components={components} rehypePlugins={rehypePlugins}>
		{text}
	</RichText>
)
