/** Shows a spinner until the page reports that it has mounted. After a quick start, the spinner never appears. */
export function showLoadingIndicator(): void {
	const host = document.createElement('div')
	host.style.cssText = 'position:fixed;inset:0;display:grid;place-items:center;pointer-events:none;z-index:2147483647'
	const ring = document.createElement('div')
	ring.style.cssText = 'width:28px;height:28px;border-radius:50%;border:3px solid #8885;border-top-color:#888;opacity:0'
	const turn = [{ transform: 'rotate(0)' }, { transform: 'rotate(360deg)' }]
	const turning = ring.animate(turn, { duration: 900, iterations: Infinity })
	ring.animate([{ opacity: 0 }, { opacity: 1 }], { delay: 400, duration: 200, fill: 'forwards' })
	host.append(ring)

	const onMessage = (event: MessageEvent) => {
		if (event.source !== window || event.data?.payload !== 'removeLoading') return
		removeEventListener('message', onMessage)
		document.removeEventListener('readystatechange', show)
		host.remove()
		// Even without its element, a running animation would make the browser redraw the window for every frame.
		turning.cancel()
	}
	const show = () => document.body?.append(host)
	addEventListener('message', onMessage)
	document.addEventListener('readystatechange', show, { once: true })
}
