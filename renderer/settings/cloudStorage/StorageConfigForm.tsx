/*
 * Edits one storage configuration field by field, without a save button for the whole form. Each
 * field sends a patch with just its own setting through `onUpdate`, and the parent owns the stored
 * values, the test and its result. Labels, and whether the endpoint and media processing are asked
 * for at all, come from `storageFieldLabels` by the kind of service. The key id and the secret are
 * write-only: their fields start empty, and an empty entry sends nothing.
 */
import { Eye, EyeOff, RefreshCw, Star, Trash2 } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import type { ConnectionTest, StorageConfigView } from '#shared'
import type { StorageConfigPatch } from '../../core/cloudStorage/useStorageConfigs'
import { useLocale } from '../../core/locale'
import { OpenSecretNote } from '../../frame/OpenSecretNote'
import { Button, Checkbox, Field, IconButton, SavedInput } from '../../ui'
import { Notice } from '../window/Notice'
import { storageFieldLabels } from './storageFieldLabels'

export interface StorageConfigFormProps {
	/**
	 * The stored state as pages may see it: the key id is masked, and of the secret there is only
	 * `hasSecret`.
	 */
	config: StorageConfigView
	onUpdate(patch: StorageConfigPatch): void
	onRemove(): void
	/**
	 * Returns nothing. The outcome comes back through `isTesting` and `result`.
	 */
	onTest(): void
	isTesting: boolean
	/** The result of the last test. `undefined` if the tested settings have changed since. */
	result?: ConnectionTest
}

export function StorageConfigForm(props: StorageConfigFormProps) {
	const { config, onUpdate, onRemove, onTest, isTesting, result } = props
	const { t } = useLocale()
	// Tells whether the secret field holds text that may not be stored yet. The text itself stays
	// in the field.
	const [isSecretTyped, setSecretTyped] = useState(false)
	// Optional parts are driven by this entry: without `endpoint`, as for `cos`, that field isn't
	// rendered.
	const texts = storageFieldLabels[config.kind]
	// `hasSecret` changes only after a save, so without the second condition the test button would
	// stay disabled while a first secret is being typed.
	const canTest = config.hasSecret || isSecretTyped

	/** The props of a field whose text is stored without spaces around it. */
	const saved = (name: 'region' | 'bucket' | 'endpoint' | 'cdnBase' | 'rootPrefix') => ({
		stored: config[name] ?? '',
		// Both sides treat a missing setting as empty text, so leaving an unset field empty sends
		// no patch. With "media" stored, " media " sends nothing and "photos" sends `{ bucket:
		// 'photos' }`. Clearing the field sends an empty string, which is how a setting is removed
		// here, unlike in the two key fields.
		onSave: (typed: string) => typed.trim() !== (config[name] ?? '') && onUpdate({ [name]: typed.trim() }),
	})

	return (
		<div className="grid gap-3 border-border border-t bg-background/60 px-3.5 py-3.5">
			<Field label={t('storage.field.name')}>
				<SavedInput stored={config.name} onSave={(name) => onUpdate({ name })} />
			</Field>
			<Pair>
				<Field label={t(texts.region)}>
					<SavedInput placeholder={t(texts.regionPlaceholder)} {...saved('region')} />
				</Field>
				<Field label={t('storage.bucket.label')}>
					<SavedInput placeholder={t(texts.bucketPlaceholder)} {...saved('bucket')} />
				</Field>
			</Pair>
			{texts.endpoint && (
				<Field label={<Label note={t(texts.endpoint.note)}>{t(texts.endpoint.label)}</Label>}>
					<SavedInput placeholder={t(texts.endpoint.placeholder)} {...saved('endpoint')} />
				</Field>
			)}
			<Pair>
				<Field label={<Label note={config.accessKeyIdMasked}>{t(texts.keyId)}</Label>}>
					<SavedInput
						placeholder={config.accessKeyIdMasked || t('storage.akid.placeholder')}
						stored=""
						onSave={(typed) => typed.trim() && onUpdate({ accessKeyId: typed.trim() })}
					/>
				</Field>
				<SecretField
					label={t(texts.secret)}
					hasSecret={config.hasSecret}
					onTyped={setSecretTyped}
					onSave={(secretAccessKey) => onUpdate({ secretAccessKey })}
					onEnter={onTest}
				/>
			</Pair>
			<OpenSecretNote />
			<Pair>
				<Field label={<Label note={t('storage.cdn.note')}>{t('storage.cdn.label')}</Label>}>
					<SavedInput type="url" placeholder={t('storage.cdn.placeholder')} {...saved('cdnBase')} />
				</Field>
				<Field label={<Label note={t('storage.prefix.note')}>{t('storage.prefix.label')}</Label>}>
					<SavedInput placeholder={t('storage.prefix.placeholder')} {...saved('rootPrefix')} />
				</Field>
			</Pair>
			{texts.asksForProcessing && (
				<Checkbox checked={config.mediaProcessing} onChange={(mediaProcessing) => onUpdate({ mediaProcessing })}>
					{t('storage.ci.label')}
					<span className="block text-muted-foreground text-xs">{t('storage.ci.note')}</span>
				</Checkbox>
			)}
			<div className="flex flex-wrap items-center gap-2">
				<Button
					look="primary"
					busy={isTesting}
					disabled={!canTest}
					data-tooltip={t(canTest ? 'storage.test.tooltip.hasSecret' : 'storage.test.tooltip.noSecret')}
					onClick={onTest}
				>
					{!isTesting && <RefreshCw aria-hidden />} {t('storage.test.button')}
				</Button>
				{!config.isDefault && (
					<Button onClick={() => onUpdate({ isDefault: true })}>
						<Star aria-hidden /> {t('storage.setDefault')}
					</Button>
				)}
				<Button
					look="quiet"
					onClick={onRemove}
					className="ml-auto text-muted-foreground not-disabled:hover:text-destructive-ink"
				>
					<Trash2 aria-hidden /> {t('storage.delete')}
				</Button>
			</div>
			<div role="status" className="empty:hidden">
				{result && <TestResult result={result} />}
			</div>
		</div>
	)
}

/**
 * Two fields side by side, or one below the other on narrow windows. They are aligned at the
 * bottom, so that the inputs stay level when one label wraps.
 */
const Pair = ({ children }: { children: ReactNode }) => (
	<div className="grid grid-cols-2 items-end gap-3 max-[640px]:grid-cols-1">{children}</div>
)

/**
 * An empty note renders no element. Callers rely on this when there is no masked key id or no
 * stored secret.
 */
const Label = ({ note, children }: { note: string; children: string }) => (
	<span className="flex flex-wrap items-baseline gap-x-1.5">
		{children}
		{note && <span className="font-normal text-muted-foreground text-xs">{note}</span>}
	</span>
)

function TestResult({ result }: { result: ConnectionTest }) {
	const { t } = useLocale()
	// Returning here also narrows the type, so that the latency and the sample count can be read
	// below. An empty error text gives way to the general message.
	if (!result.ok) return <Notice tone="error">{result.error || t('storage.test.error')}</Notice>
	// Renamed because the translated text takes its values as `latency` and `count`.
	const { latencyMs: latency, sampleCount: count } = result
	return <Notice tone="ok">{t('storage.test.ok', { latency, count })}</Notice>
}

interface SecretFieldProps {
	label: string
	hasSecret: boolean
	/**
	 * Reports at each input whether the field holds more than spaces, so the parent can enable the
	 * test before anything is saved.
	 */
	onTyped(isTyped: boolean): void
	/**
	 * Called only with trimmed text that isn't empty, so a stored secret can be replaced here but
	 * not erased.
	 */
	onSave(secret: string): void
	onEnter(): void
}

/** Never shows the stored secret; left empty, it changes nothing. */
function SecretField({ label, hasSecret, onTyped, onSave, onEnter }: SecretFieldProps) {
	const { t } = useLocale()
	// Applies only to what is being typed, since `stored` is always empty for this input.
	const [isVisible, setVisible] = useState(false)
	return (
		<Field label={<Label note={hasSecret ? t('storage.secret.keepUnchanged') : ''}>{label}</Label>}>
			<SavedInput
				type={isVisible ? 'text' : 'password'}
				autoComplete="new-password"
				placeholder={t(hasSecret ? 'storage.secret.placeholder.saved' : 'storage.secret.placeholder.empty')}
				stored=""
				onInput={(event) => onTyped(event.currentTarget.value.trim() !== '')}
				onSave={(typed) => typed.trim() && onSave(typed.trim())}
				onEnter={onEnter}
				action={
					<IconButton
						size="sm"
						label={t(isVisible ? 'storage.secret.toggle.hide' : 'storage.secret.toggle.show')}
						onClick={() => setVisible(!isVisible)}
					>
						{isVisible ? <EyeOff /> : <Eye />}
					</IconButton>
				}
			/>
		</Field>
	)
}
