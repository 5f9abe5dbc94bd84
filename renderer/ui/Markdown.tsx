import { cjk } from '@streamdown/cjk'
import { lazy, Suspense } from 'react'
import ReactMarkdown, { type Components, defaultUrlTransform, type Options, type UrlTransform } from 'react-markdown'
import remarkGfm from 'remark-gfm'
import { isAssetUrl } from '#shared'

const ColoredCode = lazy(() => import('./ColoredCode'))
/** In characters. Longer code stays plain, because each typed letter would render an element for every word again. */
const LONGEST_COLORED = 20_000

const components: Components = {
	a: ({ href, title, children }) => (
		<a href={href} title={title} target="_blank" rel="noreferrer">
			{children}
		</a>
	),
	code({ className, children = '' }) {
		const code = String(children)
		const language = /language-(\S+)/.exec(className ?? '')?.[1]
		if (!language || code.length > LONGEST_COLORED) return <code>{children}</code>
		return (
			<code>
				<Suspense fallback={code}>
					<ColoredCode key={language} code={code} language={language} />
				</Suspense>
			</code>
		)
	},
}

interface TextTree {
	type: string
	value?: string
	children?: TextTree[]
}

/** Keeps single line breaks, which Markdown would otherwise join into one line. */
const keepLineEnds = () => (tree: TextTree) => {
	tree.children = tree.children?.flatMap((child) => {
		keepLineEnds()(child)
		if (child.type !== 'text' || !child.value?.includes('\n')) return [child]
		return child.value
			.split('\n')
			.flatMap((value, index) => [...(index > 0 ? [{ type: 'break' }] : []), { type: 'text', value }])
	})
}

/** Single tildes strike no text through, because Chinese writes ranges with them: "3~5次，每次10~15分钟". */
const settings = { singleTilde: false }
// Without the plugins of `cjk`, bold Chinese that ends with a punctuation mark keeps its asterisks.
const plugins = [
	...cjk.remarkPluginsBefore,
	[remarkGfm, settings],
	...cjk.remarkPluginsAfter.map((plugin) => [plugin, settings]),
	keepLineEnds,
] as NonNullable<Options['remarkPlugins']>

const LONG_TEXT_CHARS = 20_000
/**
 * `remarkGfm` searches a text twice for addresses such as "www.example.com". This plugin switches the first search off,
 * because it is very slow in a long text after an open bracket. The second search still finds nearly all addresses.
 */
function searchOnce(this: { data(): { micromarkExtensions?: object[] } }): void {
	const disable = { null: ['wwwAutolink', 'protocolAutolink', 'emailAutolink'] }
	this.data().micromarkExtensions?.push({ disable })
}
const pluginsForLongTexts = [...plugins, searchOnce] as typeof plugins

/** Allows the addresses of the app's own files and `data:` pictures, which the library would remove. */
const allowPictures: UrlTransform = (url, attribute) =>
	isAssetUrl(url) || (attribute === 'src' && url.startsWith('data:image/')) ? url : defaultUrlTransform(url)

const Markdown = ({ text }: { text: string }) => (
	<ReactMarkdown
		remarkPlugins={text.length > LONG_TEXT_CHARS ? pluginsForLongTexts : plugins}
		components={components}
		urlTransform={allowPictures}
	>
		{text}
	</ReactMarkdown>
)

export default Markdown
