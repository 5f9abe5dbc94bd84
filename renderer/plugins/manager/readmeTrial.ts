import { cjk } from '@streamdown/cjk'
import { createElement } from 'react'
import { renderToString } from 'react-dom/server'
import rehypeRaw from 'rehype-raw'
import { Streamdown } from 'streamdown/core'

/** Formats a README as the window would, but in a worker, because some READMEs would block the window for minutes. */
addEventListener('message', ({ data }: MessageEvent<string>) => {
	renderToString(createElement(Streamdown, { mode: 'static', plugins: { cjk }, rehypePlugins: [rehypeRaw] }, data))
	postMessage('done')
})
postMessage('ready')
