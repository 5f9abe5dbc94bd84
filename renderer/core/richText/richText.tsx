import { cjk } from '@streamdown/cjk'
import { createCodePlugin } from '@streamdown/code'
import type { ComponentProps } from 'react'
import { type Components, defaultRehypePlugins, Streamdown, type StreamdownProps } from 'streamdown/core'
import './richText.css'

/** Renders the Markdown of agents and of plugins' READMEs. Import it lazily, because its library is large. */

export const Link = ({ href, title, children }: ComponentProps<'a'>) => (
	<a href={href} title={title} target="_blank" rel="noreferrer">
		{children}
	</a>
)

/** Plain elements in place of the library's, so that `.prose-text` styles them. Code blocks stay the library's. */
export const plainElements: Components = {
	a: (link) => <Link {...link} />,
	inlineCode: ({ children }) => <code>{children}</code>,
}
for (const tag of ['p', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'ul', 'ol', 'li', 'strong', 'blockquote', 'hr']) {
	plainElements[tag] = tag as 'p'
}
for (const tag of ['table', 'thead', 'tbody', 'tr', 'th', 'td', 'sub', 'sup']) plainElements[tag] = tag as 'table'

/** Single tildes strike no text through, because Chinese writes ranges with them: "3~5次，每次10~15分钟". */
const settings = { singleTilde: false }
const plugins = {
	code: createCodePlugin({ themes: ['github-light', 'github-dark'] }),
	// Without `cjk`, bold Chinese that ends with a punctuation mark keeps its asterisks.
	cjk: {
		...cjk,
		...settings,
		remarkPluginsAfter: cjk.remarkPluginsAfter.map((plugin) => [plugin, settings]) as typeof cjk.remarkPluginsAfter,
	},
}

type Plugins = NonNullable<StreamdownProps['rehypePlugins']>

const { sanitize, undoubleClobberPrefix } = defaultRehypePlugins as Record<string, Plugins[number]>
const [clean, rules] = sanitize as [unknown, { protocols: Record<string, string[]> }]

/** Removes harmful HTML and addresses such as `javascript:`. Pictures may also use the `pictureSchemes`. */
export const cleanText = (pictureSchemes: readonly string[] = []): Plugins => {
	const protocols = { ...rules.protocols, src: [...(rules.protocols.src ?? []), ...pictureSchemes] }
	return [[clean, { ...rules, protocols }], undoubleClobberPrefix] as Plugins
}

/** Renders Markdown. `components` renders its elements, and `rehypePlugins` remove what is harmful. */
export const RichText = (
	text: StreamdownProps & Required<Pick<StreamdownProps, 'components' | 'rehypePlugins' | 'mode'>>,
) => <Streamdown plugins={plugins} controls={false} lineNumbers={false} className="prose-text select-text" {...text} />
