import { createCodePlugin, type HighlightResult } from '@streamdown/code'
import { type CSSProperties, Fragment, memo, useLayoutEffect, useState } from 'react'

const highlighter = createCodePlugin({ themes: ['one-light', 'one-dark-pro'] })

/** Code with syntax colours, plain until they have loaded. For another language, give it another `key`. */
const ColoredCode = memo(({ code, language }: { code: string; language: string }) => {
	const [lines, setLines] = useState<HighlightResult['tokens']>()
	useLayoutEffect(() => {
		let isOutdated = false
		const show = ({ tokens }: HighlightResult) => isOutdated || setLines(tokens)
		// `highlight` accepts any language. Code in an unknown one stays plain.
		const known = highlighter.highlight({ code, language: language as 'js', themes: highlighter.getThemes() }, show)
		if (known) show(known)
		return () => {
			isOutdated = true
		}
	}, [code, language])

	if (!lines) return code
	// After a change these are still the old lines, until `show` replaces them.
	return lines.map((words, index) => (
		<Fragment key={index}>
			{index > 0 && '\n'}
			{words.map(({ content, htmlStyle }, index) => (
				<span
					key={index}
					className="code-word"
					style={{ '--on-light': htmlStyle?.color, '--on-dark': htmlStyle?.['--shiki-dark'] } as CSSProperties}
				>
					{content}
				</span>
			))}
		</Fragment>
	))
})

export default ColoredCode
