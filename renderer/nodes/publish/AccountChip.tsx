/*
 * Draws one account as a chip to press: its picture, its name, a platform badge if asked for, and
 * a dot for the state of its session. Picking isn't stored here: the parent passes `isPicked` and
 * decides in `onClick` what a press means. The state behind the dot's colour is repeated as hidden
 * text and in the tooltip.
 */
import { useState } from 'react'
import { cn, type PublishAccount, type PublishTag } from '#shared'
import { useLocale } from '../../core/locale'
import { accountName, platformName } from '../../core/publishing/accountName'
import { PlatformBadge } from '../../core/publishing/PlatformBadge'
import { SESSION_DOTS } from '../../core/sessionDots'
import { Chip } from '../../ui'
import { unique } from '../nodeFields'

interface AccountChipProps {
	account: PublishAccount
	/** The first of the account's tags. */
	tag: PublishTag | undefined
	isPicked: boolean
	/** Set if the chip of an account on another platform shows the same name. */
	showsPlatform: boolean
	onClick(): void
}

/** A button for an account. Shows the account's picture and whether it is signed in. */
export function AccountChip({ account, tag, isPicked, showsPlatform, onClick }: AccountChipProps) {
	const { t, locale } = useLocale()
	const { platform, status, isSigningIn, tags, profile } = account
	const name = accountName(account, locale)
	const platformText = platformName(platform, locale)
	// A sign-in in progress wins over the stored status in the text, while the dot still takes its
	// colour from `status`.
	const statusText = t(isSigningIn ? 'provider.session.signIn.open' : `settings.account.publish.status.${status}`)
	const facts = [name, profile?.username, platformText, statusText, tags.join('、')]
	return (
		<Chip pressed={isPicked} tooltip={unique(facts).join(' · ')} onClick={onClick} className="max-w-48 gap-1.5 pl-1">
			<Face account={account} tag={tag} />
			<span className="truncate">{name}</span>
			{showsPlatform && (
				<>
					<PlatformBadge platform={platform} />
					<span className="sr-only">{platformText}</span>
				</>
			)}
			<span aria-hidden className={cn('size-1.5 shrink-0 rounded-full', SESSION_DOTS[status])} />
			<span className="sr-only">{statusText}</span>
		</Chip>
	)
}

function Face({ account, tag }: Pick<AccountChipProps, 'account' | 'tag'>) {
	// Holds the address that failed and not just a flag, so a new avatar address is tried without
	// any reset.
	const [brokenUrl, setBrokenUrl] = useState<string>()
	const url = account.profile?.avatarUrl
	if (url && url !== brokenUrl) {
		return (
			<img
				src={url}
				alt=""
				draggable={false}
				referrerPolicy="no-referrer"
				onError={() => setBrokenUrl(url)}
				className="size-[18px] rounded-full object-cover"
			/>
		)
	}
	// Spreading the name splits it by code points, so a leading emoji isn't cut in half. An empty
	// name gives "?".
	return (
		<span
			aria-hidden
			style={tag && { backgroundColor: tag.color, color: tag.onColor }}
			className="grid size-[18px] shrink-0 place-items-center rounded-full bg-muted font-medium text-[10px]"
		>
			{[...accountName(account)][0]?.toUpperCase() ?? '?'}
		</span>
	)
}
