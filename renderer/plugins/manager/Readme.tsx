/*
 * Formats a README, including its HTML, and resolves links and images against its repository.
 */
import { useMemo } from 'react'
import rehypeRaw from 'rehype-raw'
import { type Components, registerRawHtmlPlugin } from 'streamdown/core'
import { cleanText, Link, plainElements, RichText } from '../../core/richText/richText'
import { resolveInRepo } from './resolveInRepo'

// READMEs may contain HTML, for example to centre a logo.
registerRawHtmlPlugin(rehypeRaw)
/**
 * The order matters: raw HTML is parsed first, so that the plugins from `cleanText` also see the
 * elements that come from it.
 */
const rehypePlugins = [rehypeRaw, ...cleanText()]

interface ReadmeProps {
	/** "owner/name" */
	repo: string
	text: string
}

/** The formatted README of a plugin. */
function Readme({ repo, text }: ReadmeProps) {
	const components = useMemo(
		(): Components => ({
			...plainElements,
			a: ({ href = '', ...link }) => <Link {...link} href={resolveInRepo(repo, href, 'blob')} />,
			img: ({ src, alt, width, height }) => {
				// An image whose resolved address is not https is replaced by its alternative
				// text.
				const url = resolveInRepo(repo, String(src ?? ''), 'raw')
				if (!url.startsWith('https:')) return <span>{alt}</span>
				return <img src={url} alt={alt ?? ''} width={width} height={height} className="inline-block" />
			},
		}),
		[repo],
	)
	return (
		<RichText mode="static" components={components} rehypePlugins={rehypePlugins}>
			{text}
		</RichText>
	)
}

export default Readme
