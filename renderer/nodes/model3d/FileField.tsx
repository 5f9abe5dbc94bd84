import { useId, useMemo, useState } from 'react'
import { nodeDisplayName } from '#shared'
import { useCanvas } from '../../canvas/store'
import { Input } from '../../ui'
import { type AssetKind, upstreamAssetOf } from '../references/upstreamAssets'

interface FileFieldProps {
	label: string
	kinds: readonly AssetKind[]
	/** Called with each change. `address` is the URL of the named node's file, else the text as it was entered. */
	onChange(address: string): void
}

/** A field for the URL of a file. For a file on the canvas, the user enters or picks the name of its node. */
export function FileField({ label, kinds, onChange }: FileFieldProps) {
	const listId = useId()
	const [text, setText] = useState('')
	const nodes = useCanvas((board) => board.nodes)
	// If two nodes have the same name, the one that comes last in `nodes` is used.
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
