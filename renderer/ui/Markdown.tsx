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

const plugins = [remarkGfm]

// The library drops every scheme it doesn't know, and with them the pictures of this app.
const allowAssets = (url: string): string => (isAssetUrl(url) ? url : defaultUrlTransform(url))

const Markdown = ({ text }: { text: string }) => (
	<ReactMarkdown remarkPlugins={plugins} components={components} urlTransform={allowAssets}>
		{text}
	</ReactMarkdown>
)

export default Markdown
