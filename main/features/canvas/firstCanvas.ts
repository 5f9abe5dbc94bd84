/** Resolves when the first canvas can be used. Work that isn't needed for that begins afterwards. */
export const { promise: firstCanvasOpened, resolve: canvasIsOpen } = withResolvers()

function withResolvers() {
	let resolve = () => {}
	const promise = new Promise<void>((resolved) => {
		resolve = resolved
	})
	return { promise, resolve }
}
