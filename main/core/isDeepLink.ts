/** Is it a link of the web that opens the app? They come among the arguments of its start. */
export const isDeepLink = (argument: string): boolean => argument.startsWith('vellora://')
