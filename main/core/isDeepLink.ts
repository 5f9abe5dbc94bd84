/** Whether this is a `vellora://` link. When the user clicks one, the system passes it to the app as an argument. */
export const isDeepLink = (argument: string): boolean => argument.startsWith('vellora://')
