import { cjk } from '@streamdown/cjk'
import ReactMarkdown, { type Components, defaultUrlTransform } from 'react-markdown'
import remarkGfm from 'remark-gfm'
import { isAssetUrl } from '#shared'

const components: Components = {
	a: ({ href, title, children }) => (
		<a href={href} title={title} target="_blank" rel="noreferrer">
			{children}
		</a>
	),
}

interface TextTree {
	type: string
	value?: string
	children?: TextTree[]
}

/** Lines end where people ended them, not only at paragraphs. */
const keepLineEnds = () => (tree: TextTree) => {
	tree.children = tree.children?.flatMap((child) => {
		keepLineEnds()(child)
		if (child.type !== 'text' || !child.value?.includes('\n')) return [child]
		return child.value
			.split('\n')
			.flatMap((value, index) => [...(index > 0 ? [{ type: 'break' }] : []), { type: 'text', value }])
	})
}

// Without those of `cjk`, bold Chinese that ends with a punctuation mark keeps its asterisks.
const plugins = [...cjk.remarkPluginsBefore, remarkGfm, ...cjk.remarkPluginsAfter, keepLineEnds]

// The library drops every scheme it doesn't know, and with them the pictures of this app.
const allowAssets = (url: string): string => (isAssetUrl(url) ? url : defaultUrlTransform(url))

const Markdown = ({ text }: { text: string }) => (
	<ReactMarkdown remarkPlugins={plugins} components={components} urlTransform={allowAssets}>
		{text}
	</ReactMarkdown>
)

export default Markdown
