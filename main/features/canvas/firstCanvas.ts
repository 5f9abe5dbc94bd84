/** Resolves when people can use a canvas for the first time: what isn't needed for that begins afterwards. */
export const { promise: firstCanvasOpened, resolve: canvasIsOpen } = withResolvers()

function withResolvers() {
	let resolve = () => {}
	const promise = new Promise<void>((resolved) => {
		resolve = resolved
	})
	return { promise, resolve }
}
