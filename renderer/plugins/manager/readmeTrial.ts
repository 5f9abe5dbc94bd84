import { cjk } from '@streamdown/cjk'
import { createElement } from 'react'
import { renderToString } from 'react-dom/server'
import rehypeRaw from 'rehype-raw'
import { Streamdown } from 'streamdown/core'

/** Beside the window: reads a text as the window would, so that none holds it for minutes. */
addEventListener('message', ({ data }: MessageEvent<string>) => {
	renderToString(createElement(Streamdown, { mode: 'static', plugins: { cjk }, rehypePlugins: [rehypeRaw] }, data))
	postMessage('done')
})
postMessage('ready')
