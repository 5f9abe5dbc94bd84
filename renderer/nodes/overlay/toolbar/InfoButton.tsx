import { Info, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { isPromptHalfWritten } from '../../../canvas/view/holdKeyboard'
import { useLocale } from '../../../core/locale'
import { Button, IconButton, Popover, PopoverClose, PopoverContent, PopoverTrigger, Tooltip } from '../../../ui'
import type { ToolKind } from './MediaTools'

interface InfoButtonProps {
	kind: ToolKind
	/** Lines without a value are left out. */
	facts: readonly (readonly [name: string, value: string | false | undefined])[]
	/** Further `FactLine`s, for facts that are only loaded when the popover is open. */
	children?: ReactNode
}

/** A button that shows what is known about a node's file. Clicks beside the popover don't close it. */
export function InfoButton({ kind, facts, children }: InfoButtonProps) {
	const { t } = useLocale()
	return (
		<Popover>
			<Tooltip text={t(`node.overlay.${kind}.info.title`)}>
				<PopoverTrigger>
					<Button look="quiet">
						<Info />
						{t(`node.overlay.${kind}.info.label`)}
					</Button>
				</PopoverTrigger>
			</Tooltip>
			<PopoverContent
				updatePositionStrategy="always"
				className="w-72"
				onInteractOutside={(event) => event.preventDefault()}
				// The user may read this while writing the prompt.
				onOpenAutoFocus={(event) => isPromptHalfWritten() && event.preventDefault()}
			>
				<div className="mb-2 flex items-center justify-between font-semibold">
					{t(`node.overlay.${kind}.info.popover.title`)}
					<PopoverClose asChild>
						<IconButton size="sm" label={t('node.overlay.close.title')}>
							<X />
						</IconButton>
					</PopoverClose>
				</div>
				<dl className="grid select-text grid-cols-[auto_1fr] gap-x-3 gap-y-1.5">
					{facts.map(([name, value]) => value && <FactLine key={name} name={name} value={value} />)}
					{children}
				</dl>
			</PopoverContent>
		</Popover>
	)
}

export const FactLine = ({ name, value }: { name: string; value: string }) => (
	<div className="contents">
		<dt className="text-muted-foreground">{name}</dt>
		<dd className="break-words text-right">{value}</dd>
	</div>
)
