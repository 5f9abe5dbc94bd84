/** Whether this is a `vellora://` link. If the user clicks one, Linux and Windows start the app with it. */
export const isDeepLink = (argument: string): boolean => argument.startsWith('vellora://')
