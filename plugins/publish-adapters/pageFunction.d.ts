/** The text of the function that a file exports, with all that it uses, so it can run in any page. */
declare module '*?page-function' {
	const source: string
	export default source
}
