/** The sign: a V on a rounded square, from violet to cyan. */
const sign = (violet: string, cyan: string, letter: string): string =>
	`data:image/svg+xml,${encodeURIComponent(
		`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 44 44"><defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="${violet}"/><stop offset="1" stop-color="${cyan}"/></linearGradient></defs><rect width="44" height="44" rx="11" fill="url(#g)"/><path d="M14.2 13.5h4.4l3.5 12.2 3.5-12.2h4.2l-5.4 17h-4.8z" fill="${letter}"/></svg>`,
	)}`

/**
 * Both pictures are built once, when the module loads, and shared by all logos.
 */
const onDark = sign('#9061ff', '#22cfe6', '#fff')
/**
 * Violet and cyan are a little darker here than in the sign for dark themes.
 */
const onLight = sign('#8550ff', '#16c5df', '#fff')

/**
 * Both images are in the page and the `dark:` classes hide one, so a change of theme needs no new
 * render.
 */
export const AppLogo = ({ height = 16 }: { height?: number }) => (
	<>
		<img src={onDark} alt="Vellora" style={{ height, width: 'auto' }} className="hidden dark:block" />
		<img src={onLight} alt="Vellora" style={{ height, width: 'auto' }} className="dark:hidden" />
	</>
)
