import { createCodePlugin, type HighlightResult } from '@streamdown/code'
import { type CSSProperties, Fragment, memo, useLayoutEffect, useState } from 'react'

const highlighter = createCodePlugin({ themes: ['one-light', 'one-dark-pro'] })

/** Code in the colours of its language, plain until these have loaded. Another language wants another `key`. */
const ColoredCode = memo(({ code, language }: { code: string; language: string }) => {
	const [lines, setLines] = useState<HighlightResult['tokens']>()
	useLayoutEffect(() => {
		let isOutdated = false
		const show = ({ tokens }: HighlightResult) => isOutdated || setLines(tokens)
		// It takes any name: code in a language that it doesn't know stays plain.
		const known = highlighter.highlight({ code, language: language as 'js', themes: highlighter.getThemes() }, show)
		if (known) show(known)
		return () => {
			isOutdated = true
		}
	}, [code, language])

	if (!lines) return code
	// While somebody types, nobody sees the lines as they were: the new ones are there before the next frame.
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
