import { cjk } from '@streamdown/cjk'
import { createCodePlugin } from '@streamdown/code'
import type { ComponentProps } from 'react'
import { type Components, defaultRehypePlugins, Streamdown, type StreamdownProps } from 'streamdown/core'
import './richText.css'

/** What texts of others have in common, whoever wrote them: the library that reads them loads with the first one. */

export const Link = ({ href, title, children }: ComponentProps<'a'>) => (
	<a href={href} title={title} target="_blank" rel="noreferrer">
		{children}
	</a>
)

/** Plain elements: their look is that of all written text. Only blocks of code keep the library's own. */
export const plainElements: Components = {
	a: (link) => <Link {...link} />,
	inlineCode: ({ children }) => <code>{children}</code>,
}
for (const tag of ['p', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'ul', 'ol', 'li', 'strong', 'blockquote', 'hr']) {
	plainElements[tag] = tag as 'p'
}
for (const tag of ['table', 'thead', 'tbody', 'tr', 'th', 'td', 'sub', 'sup']) plainElements[tag] = tag as 'table'

/** Chinese writes ranges with single tildes: "3~5次，每次10~15分钟". */
const settings = { singleTilde: false }
const plugins = {
	code: createCodePlugin({ themes: ['github-light', 'github-dark'] }),
	// Without it, bold Chinese that ends with a punctuation mark keeps its asterisks.
	cjk: {
		...cjk,
		...settings,
		remarkPluginsAfter: cjk.remarkPluginsAfter.map((plugin) => [plugin, settings]) as typeof cjk.remarkPluginsAfter,
	},
}

type Plugins = NonNullable<StreamdownProps['rehypePlugins']>

const { sanitize, undoubleClobberPrefix } = defaultRehypePlugins as Record<string, Plugins[number]>
const [clean, rules] = sanitize as [unknown, { protocols: Record<string, string[]> }]

/** Lets through what is harmless, with addresses of the web and of these schemes. Others, such as `javascript:`, go. */
export const cleanText = (pictureSchemes: readonly string[] = []): Plugins => {
	const protocols = { ...rules.protocols, src: [...(rules.protocols.src ?? []), ...pictureSchemes] }
	return [[clean, { ...rules, protocols }], undoubleClobberPrefix] as Plugins
}

/** Written text with its marks. Say which elements it may have, and what cleans it. */
export const RichText = (
	text: StreamdownProps & Required<Pick<StreamdownProps, 'components' | 'rehypePlugins' | 'mode'>>,
) => <Streamdown plugins={plugins} controls={false} lineNumbers={false} className="prose-text select-text" {...text} />
