/*
 * A full-width button with the `data-name-button` mark by which `NameInput` finds what to focus
 * after closing.
 */
import { Plus } from 'lucide-react'
import { Button } from '../../ui'

export const NewButton = ({ label, onClick }: { label: string; onClick: () => void }) => (
	<Button look="quiet" data-name-button className="w-full justify-start px-2 text-muted-foreground" onClick={onClick}>
		<Plus size={14} />
		{label}
	</Button>
)
