import { cjk } from '@streamdown/cjk'
import { createElement } from 'react'
import { renderToString } from 'react-dom/server'
import rehypeRaw from 'rehype-raw'
import { Streamdown } from 'streamdown/core'

/** Formats a README in a worker, to see how long that takes. Some READMEs would block the window for minutes. */
addEventListener('message', ({ data }: MessageEvent<string>) => {
	renderToString(createElement(Streamdown, { mode: 'static', plugins: { cjk }, rehypePlugins: [rehypeRaw] }, data))
	postMessage('done')
})
postMessage('ready')
