import { useId, useMemo, useState } from 'react'
import { nodeDisplayName } from '#shared'
import { useCanvas } from '../../canvas/store'
import { Input } from '../../ui'
import { type AssetKind, upstreamAssetOf } from '../references/upstreamAssets'

interface FileFieldProps {
	label: string
	kinds: readonly AssetKind[]
	/** Gets an address, or nothing but an empty text. */
	onChange(address: string): void
}

/** For the address of a file. What is on the canvas goes by its name there: nobody knows where their own files lie. */
export function FileField({ label, kinds, onChange }: FileFieldProps) {
	const listId = useId()
	const [text, setText] = useState('')
	const nodes = useCanvas((board) => board.nodes)
	// Of two that are called the same, the newer one counts.
	const files = useMemo(() => {
		const named = nodes.flatMap((node) => {
			const file = upstreamAssetOf(node)
			return file && kinds.includes(file.kind) ? [[nodeDisplayName(node), file.assetUrl] as const] : []
		})
		return new Map(named)
	}, [nodes, kinds])
	return (
		<>
			<Input
				list={listId}
				value={text}
				placeholder={label}
				aria-label={label}
				onChange={({ target }) => {
					const typed = target.value.trim()
					setText(target.value)
					onChange(files.get(typed) ?? typed)
				}}
			/>
			<datalist id={listId}>
				{[...files.keys()].map((name) => (
					<option key={name} value={name} />
				))}
			</datalist>
		</>
	)
}
