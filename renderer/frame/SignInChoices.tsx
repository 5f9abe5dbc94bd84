/*
 * Offers sign-in at a fixed list of sites, narrowed to those with a suitable model. A click opens
 * the site's session through the main process. The progress comes back through `useWebAccounts`
 * instead of the click, so it decides which button is busy and which sentence is shown, while
 * `useAction` only supplies the error line.
 */
import { LogIn } from 'lucide-react'
import type { ModelCapability } from '#shared'
import { recordOf } from '#vendors'
import { ipcClient } from '../core/ipcClient'
import { siteName, useLocale } from '../core/locale'
import { useAction } from '../core/useAction'
import { Button, ErrorLine } from '../ui'
import { useWebAccounts } from './webAccounts'

const SITES = ['doubao-web', 'qwen-web', 'yuanbao-web']

interface SignInChoicesProps {
	/** Offers only the sites that can make this. `undefined` offers all. */
	capability?: ModelCapability
	onSignedIn?(): void
}

/** Buttons for users without an API key. Each opens a site where they sign in or create an account. */
export function SignInChoices({ capability, onSignedIn }: SignInChoicesProps) {
	const { t, locale } = useLocale()
	const signingIn = useWebAccounts()?.signingIn ?? {}
	const { run, error } = useAction(async (providerId: string) => {
		const { status } = await ipcClient.providers.session.open.invoke({ providerId })
		// The call can also resolve while the user is still signed out. `onSignedIn` isn't called
		// then, and no error appears.
		if (status !== 'logged_out') onSignedIn?.()
	})
	// One model with the capability is enough to keep a site.
	const canMake = (id: string) => !capability || recordOf(id).models.some(({ caps }) => caps.includes(capability))
	const sites = SITES.filter(canMake)
	// If several sign-ins are under way, the first in the order of `SITES` provides the text.
	const state = sites.map((id) => signingIn[id]).find(Boolean)
	if (sites.length === 0) return null
	return (
		<div className="grid gap-2">
			<p role="status" className="text-pretty">
				{state
					? t(`provider.session.signIn.${state}`)
					: t('provider.orSignIn', {
							sites: new Intl.ListFormat(locale, { type: 'disjunction' }).format(
								sites.map((id) => siteName(id, locale)),
							),
						})}
			</p>
			<div className="flex flex-wrap gap-2">
				{sites.map((id) => (
					<Button key={id} busy={signingIn[id] !== undefined} onClick={() => run(id)} className="flex-1">
						{!signingIn[id] && <LogIn aria-hidden />}
						{siteName(id, locale)}
					</Button>
				))}
			</div>
			{error && <ErrorLine>{error}</ErrorLine>}
		</div>
	)
}
