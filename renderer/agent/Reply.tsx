import { cjk } from '@streamdown/cjk'
import { createCodePlugin } from '@streamdown/code'
import { type Components, defaultRehypePlugins, Streamdown, type StreamdownProps } from 'streamdown/core'
import { ASSET_SCHEMES, isAssetUrl } from '#shared'
import './reply.css'

const Link: Components['a'] = ({ href, title, children }) => (
	<a href={href} title={title} target="_blank" rel="noreferrer">
		{children}
	</a>
)

/** Loading a picture from the web tells its address, and an agent can write there what it has read. */
const Picture: Components['img'] = ({ src, alt }) => {
	const url = typeof src === 'string' ? src : ''
	return isAssetUrl(url) ? <img src={url} alt={alt} /> : <Link href={url}>{alt || url}</Link>
}

/** Plain elements: their look is that of all written text. Only blocks of code keep the library's own. */
const components: Components = { a: Link, img: Picture, inlineCode: ({ children }) => <code>{children}</code> }
for (const tag of ['p', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'ul', 'ol', 'li', 'strong', 'blockquote', 'hr']) {
	components[tag] = tag as 'p'
}
for (const tag of ['table', 'thead', 'tbody', 'tr', 'th', 'td', 'sub', 'sup']) components[tag] = tag as 'table'

const plugins = {
	code: createCodePlugin({ themes: ['github-light', 'github-dark'] }),
	// Without it, bold Chinese that ends with a punctuation mark keeps its asterisks.
	cjk,
}

type Plugins = NonNullable<StreamdownProps['rehypePlugins']>

const { sanitize, undoubleClobberPrefix } = defaultRehypePlugins as Record<string, Plugins[number]>
const [clean, rules] = sanitize as [unknown, { protocols: Record<string, string[]> }]
/** Addresses of the web and of this app's own pictures. Other schemes, such as `javascript:`, are dropped. */
const protocols = { ...rules.protocols, src: [...(rules.protocols.src ?? []), ...ASSET_SCHEMES] }
const rehypePlugins = [[clean, { ...rules, protocols }], undoubleClobberPrefix] as Plugins

/** What an agent writes, as it comes: only the block that grows is read anew. */
export const Reply = ({ text, isAnimating }: { text: string; isAnimating: boolean }) => (
	<Streamdown
		mode="streaming"
		isAnimating={isAnimating}
		components={components}
		plugins={plugins}
		rehypePlugins={rehypePlugins}
		controls={false}
		lineNumbers={false}
		className="prose-text select-text"
	>
		{text}
	</Streamdown>
)
