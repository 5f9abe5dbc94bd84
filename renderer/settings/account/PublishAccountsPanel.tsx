/*
 * Renders the publishing section of the account settings: a form for a new account, one row for
 * each account, and a list of tags. All data comes from `usePublishLists`, which
 * `followPublishLists` is started for when the panel mounts. The rows and the form get only their
 * own item or the platforms and do their own saving, so the panel itself keeps just the open state
 * of its two disclosures.
 */
import { useEffect, useState } from 'react'
import { useLocale } from '../../core/locale'
import { platformName } from '../../core/publishing/accountName'
import { followPublishLists, usePublishLists } from '../../core/publishing/publishLists'
import { Disclosure } from '../../ui'
import { SettingRow, SettingsGroup } from '../../ui/SettingsPage'
import { AddPublishAccount } from './AddPublishAccount'
import { PublishAccountRow } from './PublishAccountRow'
import { PublishTagRow } from './PublishTagRow'

/** The accounts that publishing nodes post by, and what their tags mean. */
export function PublishAccountsPanel() {
	const { t, locale } = useLocale()
	const { accounts, adapters, tags, isKnown } = usePublishLists()
	const [isAdding, setAdding] = useState(false)
	const [areTagsOpen, setTagsOpen] = useState(false)
	// Passed directly, so whatever function it returns is React's cleanup on unmount. The empty
	// list starts it once per mount.
	useEffect(followPublishLists, [])

	// Several adapters can share a platform; the `Set` keeps each platform once, in the order of
	// its first adapter.
	const platforms = [...new Set(adapters.map(({ platform }) => platform))]
	const names = platforms.map((platform) => platformName(platform, locale)).join(' / ')
	const title = t('settings.account.publish.title')
	// The note about having no accounts also needs `isKnown`; an empty list alone does not show
	// it.
	return (
		<SettingsGroup heading={accounts.length > 0 ? `${title} · ${accounts.length} · ${names}` : title}>
			<Disclosure title={t('settings.account.publish.add.start')} note={names} isOpen={isAdding} onToggle={setAdding}>
				<AddPublishAccount platforms={platforms} />
			</Disclosure>
			{isKnown && accounts.length === 0 && <SettingRow label={null} note={t('settings.account.publish.empty')} />}
			{accounts.map((account) => (
				<PublishAccountRow key={account.id} account={account} />
			))}
			<Disclosure
				title={t('settings.account.publish.tags.title')}
				note={t('settings.account.publish.tags.note')}
				isOpen={areTagsOpen}
				onToggle={setTagsOpen}
			>
				{tags.length === 0 ? (
					<p className="text-muted-foreground text-xs">{t('settings.account.publish.tags.empty')}</p>
				) : (
					<ul className="grid grid-cols-1 gap-2">
						{tags.map((tag) => (
							<PublishTagRow key={tag.name} tag={tag} />
						))}
					</ul>
				)}
			</Disclosure>
		</SettingsGroup>
	)
}
