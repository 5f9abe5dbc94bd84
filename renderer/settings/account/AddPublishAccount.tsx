/*
 * A form that collects a platform, a label and tags, and hands them to the main process, which
 * opens the sign-in. It adds nothing to a list of accounts itself. The platforms come from the
 * parent, and while there are none, the selection and the button are disabled.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import type { PublishPlatform } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { platformName } from '../../core/publishing/accountName'
import { splitTags } from '../../core/publishing/splitTags'
import { useAction } from '../../core/useAction'
import { Button, ErrorLine, Input, Select } from '../../ui'

/** Makes an account and shows its platform in a window, where people sign in. */
export function AddPublishAccount({ platforms }: { platforms: readonly PublishPlatform[] }) {
	const { t, locale } = useLocale()
	const [chosen, setChosen] = useState<PublishPlatform>()
	const [label, setLabel] = useState('')
	const [tags, setTags] = useState('')
	// The choice is checked against the current list at each render. Before a choice, or when the
	// chosen platform has left the list, the first one applies; an empty list gives `undefined`.
	const platform = platforms.find((one) => one === chosen) ?? platforms[0]
	const adding = useAction(async () => {
		if (!platform) return
		// A label of nothing but spaces is trimmed to an empty text, so the platform's identifier
		// is used instead.
		await ipcClient.publish.login.open.invoke({ platform, label: label.trim() || platform, tags: splitTags(tags) })
		// Both fields are cleared only after the call has succeeded, so an error leaves the input
		// in place. The chosen platform stays for the next account.
		setLabel('')
		setTags('')
	})
	return (
		<form
			className="grid gap-2"
			onSubmit={(event) => {
				// Without this the browser would submit the form itself and reload the page.
				event.preventDefault()
				adding.run()
			}}
		>
			<div className="flex flex-wrap gap-2">
				<Select
					label={t('settings.account.publish.add.platform')}
					value={platform}
					options={platforms.map((value) => ({ value, label: platformName(value, locale) }))}
					onChange={setChosen}
					disabled={!platform}
					className="w-32"
				/>
				<Input
					aria-label={t('settings.account.publish.add.label')}
					placeholder={t('settings.account.publish.add.label')}
					value={label}
					onChange={(event) => setLabel(event.target.value)}
					className="w-auto min-w-48 flex-1"
				/>
				<Input
					aria-label={t('settings.account.publish.add.tags')}
					placeholder={t('settings.account.publish.add.tags')}
					value={tags}
					onChange={(event) => setTags(event.target.value)}
					className="w-auto min-w-48 flex-1"
				/>
				<Button type="submit" look="primary" busy={adding.isRunning} disabled={!platform} className="h-8">
					{!adding.isRunning && <Plus aria-hidden />}
					{t('settings.account.publish.add.start')}
				</Button>
			</div>
			{adding.error && <ErrorLine>{adding.error}</ErrorLine>}
		</form>
	)
}
