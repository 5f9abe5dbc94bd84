/*
 * Shows one macro template as a card with its drawing, counts and tags, and with buttons to
 * export, delete and insert it. Inserting and deleting are left to the parent through callbacks,
 * which receive the macro just as the card got it. Exporting is handled here: the macro becomes a
 * JSON file, and a toast reports the outcome.
 */
import { Download, Trash2 } from 'lucide-react'
import { whyOf } from '#shared'
import { withoutSignatures } from '../../canvas/export/redactForExport'
import { saveToDownloads } from '../../canvas/export/saveToDownloads'
import type { MacroTemplate } from '../../canvas/macros/macroTemplate'
import { translateReason, translateStored, useLocale } from '../../core/locale'
import { Badge, Button, Card, IconButton, toast } from '../../ui'
import { MacroThumbnail } from './MacroThumbnail'

interface MacroCardProps {
	macro: MacroTemplate
	/**
	 * True while this macro is being inserted; it only affects the insert button.
	 */
	isBusy: boolean
	onInsert(macro: MacroTemplate): void
	onDelete(macro: MacroTemplate): void
}

export function MacroCard({ macro, isBusy, onInsert, onDelete }: MacroCardProps) {
	const { t } = useLocale()
	const { name, description, tags, nodes, edges, builtIn } = macro
	// Labels the badge, and also serves as the heading of a macro without a name.
	const kind = t(`macroTemplate.${builtIn ? 'builtin' : 'custom'}`)
	return (
		<li className="flex min-w-0">
			<Card className="flex w-full flex-col gap-3 p-3.5">
				<div className="flex items-start gap-2">
					<h2 className="min-w-0 flex-1 break-words font-semibold">{name || kind}</h2>
					<Badge tone={builtIn ? 'plain' : 'primary'}>{kind}</Badge>
				</div>
				<p className="line-clamp-2 text-muted-foreground">{description}</p>
				<div className="h-32 rounded-md bg-muted p-2">
					<MacroThumbnail macro={macro} />
				</div>
				<p className="flex flex-wrap gap-x-2 gap-y-0.5 text-muted-foreground text-xs">
					<span>{t('macroTemplate.nodesCount', { count: nodes.length })}</span>
					<span>{t('macroTemplate.edgesCount', { count: edges.length })}</span>
					{tags.map((tag) => (
						<span key={tag}>#{tag}</span>
					))}
				</p>
				<div className="mt-auto flex items-center gap-1">
					<IconButton
						label={t('macroTemplate.export.tooltip')}
						aria-description={name}
						onClick={() => void exportMacro(macro)}
					>
						<Download />
					</IconButton>
					{!builtIn && (
						<IconButton
							label={t('macroTemplate.delete.tooltip')}
							aria-description={name}
							onClick={() => onDelete(macro)}
						>
							<Trash2 />
						</IconButton>
					)}
					<Button busy={isBusy} aria-description={name} onClick={() => onInsert(macro)} className="ml-auto">
						{t('macroTemplate.insert')}
					</Button>
				</div>
			</Card>
		</li>
	)
}

/**
 * Doesn't reject when saving fails: the click handler discards the promise, so the toast is where
 * the user learns of it. As this is no component, it translates with plain functions instead of
 * `useLocale`.
 */
async function exportMacro(macro: MacroTemplate): Promise<void> {
	const content = new Blob([JSON.stringify(withoutSignatures(macro), null, 2)], { type: 'application/json' })
	try {
		// Each run of whitespace becomes one underscore: “Night  Train” is saved as
		// “Night_Train_macro_template.json”. Other characters are passed on unchanged.
		const path = await saveToDownloads(`${macro.name.replace(/\s+/g, '_')}_macro_template.json`, content)
		toast(translateStored('canvas.toast.savedFile', { path }), 'success')
	} catch (error) {
		toast(translateReason(whyOf(error)), 'error')
	}
}
