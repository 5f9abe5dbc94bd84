/*
 * Shows one storage configuration as a line with its place, status and switch, and unfolds to
 * `StorageConfigForm`. The row, not the form, holds the test's state, so the result survives
 * folding and also colours the status dot. Patches from the form pass through `update`, which
 * drops a result that no longer fits the settings.
 */
import { Star } from 'lucide-react'
import { useId } from 'react'
import { type ConnectionTest, cn, type StorageConfigView } from '#shared'
import type { StorageConfigPatch } from '../../core/cloudStorage/useStorageConfigs'
import { useLocale } from '../../core/locale'
import { useQuestion } from '../../core/useQuestion'
import { Badge, Switch, Tooltip } from '../../ui'
import { UnfoldButton } from '../window/UnfoldButton'
import { StorageConfigForm, type StorageConfigFormProps } from './StorageConfigForm'

interface StorageConfigRowProps extends Pick<StorageConfigFormProps, 'config' | 'onUpdate' | 'onRemove'> {
	expanded: boolean
	onToggleExpand(): void
	/**
	 * Returns the result here, whereas the form's `onTest` returns nothing: the row passes the
	 * promise to `ask` and hands the answer down as `result`.
	 */
	onTest(): Promise<ConnectionTest>
}

/** The settings that a test doesn't depend on. */
const BESIDE_ACCESS = ['name', 'enabled', 'isDefault', 'mediaProcessing', 'cdnBase']

/** One line, which opens to the bucket's settings. */
export function StorageConfigRow({ expanded, onToggleExpand, onTest, ...form }: StorageConfigRowProps) {
	const { t } = useLocale()
	const nameId = useId()
	const { id, kind, name, enabled, hasSecret, isDefault } = form.config
	const { asking, answer: result, ask, forget } = useQuestion<'test', ConnectionTest>()
	// Without an answer this is false, so an untested configuration doesn't count as failed.
	const hasFailed = result?.ok === false
	// A stored secret is enough for the green dot; a successful test isn't required. A failed test
	// turns the dot to the warning colour until its result is forgotten or replaced.
	const isReady = hasSecret && !hasFailed
	const status = t(
		hasFailed ? 'storage.test.error' : hasSecret ? 'storage.status.configured' : 'storage.status.notConfigured',
	)
	const update = (patch: StorageConfigPatch) => {
		// One setting outside the list is enough to drop the result: `{ name }` keeps it, `{
		// bucket }` or `{ secretAccessKey }` clears it. A setting missing from the list therefore
		// costs at most a repeated test.
		if (!Object.keys(patch).every((name) => BESIDE_ACCESS.includes(name))) forget()
		form.onUpdate(patch)
	}

	return (
		<section data-entry-id={id} aria-labelledby={nameId}>
			<div className="relative flex items-center gap-3 px-3.5 py-2.5 transition-colors hover:bg-accent/50">
				<span className="flex size-9 shrink-0 items-center justify-center rounded-md bg-secondary font-semibold text-secondary-foreground text-xs">
					{kind.toUpperCase()}
				</span>
				<div className="grid min-w-0 flex-1 gap-px">
					<div className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
						<span id={nameId} className="min-w-0 truncate font-medium">
							{name}
						</span>
						{isDefault && (
							<Badge tone="primary">
								<Star aria-hidden className="size-3 fill-current" /> {t('storage.default.badge')}
							</Badge>
						)}
					</div>
					<span className="truncate font-mono text-muted-foreground text-xs">
						<Place config={form.config} />
					</span>
				</div>
				<span
					role="img"
					aria-label={status}
					data-tooltip={status}
					className={cn('relative z-10 size-2 shrink-0 rounded-full', isReady ? 'bg-success' : 'bg-warning')}
				/>
				<Tooltip text={t(enabled ? 'storage.toggle.enabled' : 'storage.toggle.disabled')}>
					<span className="relative z-10 flex">
						<Switch label={name} checked={enabled} onChange={() => form.onUpdate({ enabled: !enabled })} />
					</span>
				</Tooltip>
				<UnfoldButton isOpen={expanded} nameId={nameId} onToggle={onToggleExpand} />
			</div>
			{expanded && (
				<StorageConfigForm
					{...form}
					onUpdate={update}
					onTest={() => void ask('test', onTest)}
					isTesting={asking !== undefined}
					result={result}
				/>
			)}
		</section>
	)
}

function Place({ config: { bucket, region, rootPrefix } }: { config: StorageConfigView }) {
	const { t } = useLocale()
	// Empty parts are dropped before joining. Bucket "media", region "north" and prefix "app" give
	// "media · north · /app"; without region and prefix, only "media" remains.
	return [bucket || t('storage.bucket.unset'), region, rootPrefix && `/${rootPrefix}`].filter(Boolean).join(' · ')
}
