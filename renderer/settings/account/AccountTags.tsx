/*
 * Shows an account's tags as chips that can be removed, with a field for new ones. Both ways of
 * changing them run the same `saving` action, which sends the complete new list. The chips are
 * drawn from the `account` prop and not from local state, so a change shows once the parent passes
 * the updated account.
 */
import { Plus, X } from 'lucide-react'
import { useState } from 'react'
import type { PublishAccount } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { usePublishLists } from '../../core/publishing/publishLists'
import { splitTags } from '../../core/publishing/splitTags'
import { useAction } from '../../core/useAction'
import { Button, ErrorLine, Input } from '../../ui'
import { TagChip } from './TagChip'

/** The tags of an account, by which publishing nodes find it. */
export function AccountTags({ account: { id, tags } }: { account: PublishAccount }) {
	const { t } = useLocale()
	// These entries hold what is known about each tag. One that isn't in the list is drawn from
	// its name alone.
	const known = usePublishLists((lists) => lists.tags)
	// `undefined` means that the field is closed, and an empty text that it is open with nothing
	// typed.
	const [typed, setTyped] = useState<string>()
	// The update replaces the stored tags, so `changed` must also contain those that stay. The
	// field closes after the call has succeeded; on an error it keeps the typed text for another
	// try.
	const saving = useAction(async (changed: string[]) => {
		await ipcClient.publish.accounts.update.invoke({ id, tags: changed })
		setTyped(undefined)
	})
	// With the tags a and b, and c and d split from the field, this saves a, b, c, d. If splitting
	// yields nothing, no call is made and the field stays open.
	const add = () => {
		const added = splitTags(typed ?? '')
		if (added.length > 0) saving.run([...tags, ...added])
	}
	return (
		<div className="grid gap-2">
			<div className="flex flex-wrap items-center gap-1.5">
				{tags.map((name) => (
					<TagChip key={name} tag={known.find((tag) => tag.name === name) ?? { name }}>
						<button
							type="button"
							aria-label={`${t('settings.account.publish.account.removeTag')} ${name}`}
							onClick={() => saving.run(tags.filter((other) => other !== name))}
							className="grid size-3.5 place-items-center rounded-full hover:bg-black/20"
						>
							<X aria-hidden className="size-3" />
						</button>
					</TagChip>
				))}
				{typed === undefined && (
					<button
						type="button"
						onClick={() => setTyped('')}
						className="inline-flex h-5 items-center gap-1 rounded-full border border-input border-dashed px-2 text-muted-foreground text-xs hover:bg-accent"
					>
						<Plus aria-hidden className="size-3" />
						{t('settings.account.publish.account.addTag')}
					</button>
				)}
			</div>
			{typed !== undefined && (
				<div className="flex gap-1.5">
					<Input
						autoFocus
						aria-label={t('settings.account.publish.account.addTag')}
						placeholder={t('settings.account.publish.add.tags')}
						value={typed}
						onChange={(event) => setTyped(event.target.value)}
						onKeyDown={(event) => {
							// While an input method is composing, Enter and Escape belong to it:
							// Enter picks a candidate and must not save half a word.
							if (event.nativeEvent.isComposing) return
							if (event.key === 'Enter') add()
							if (event.key !== 'Escape') return
							// Only the field closes, not the window.
							event.preventDefault()
							// This drops the typed text, so reopening the field starts empty.
							setTyped(undefined)
						}}
						className="max-w-72"
					/>
					<Button busy={saving.isRunning} onClick={add} className="h-8">
						{t('settings.account.publish.account.addTag')}
					</Button>
				</div>
			)}
			{saving.error && <ErrorLine className="text-xs">{saving.error}</ErrorLine>}
		</div>
	)
}
