import { useEffect, useRef } from 'react'
import { useView } from '../../canvas/store'
import type { NamedReference } from '../references/upstreamAssets'
import { findMentionQuery } from './mentions'

interface FirstReference {
	nodeId: string
	/** What can be mentioned. */
	references: readonly NamedReference[]
	/** Whether there can be any. */
	takesReferences: boolean
	/** Names a reference where "@" was typed. */
	mention(name: string): void
}

/** "@" before there is anything to mention: the next node clicked becomes the reference. Tells it what is typed. */
export function useFirstReference({ nodeId, references, takesReferences, mention }: FirstReference) {
	const isAwaited = useRef(false)
	const first = references[0]?.name
	// biome-ignore lint/correctness/useExhaustiveDependencies: only the arrival of a reference counts
	useEffect(() => {
		if (!first || !isAwaited.current) return
		isAwaited.current = false
		useView.setState({ refTargetId: undefined })
		mention(first)
	}, [first])

	return (typed: string): void => {
		const asks = takesReferences && !first && findMentionQuery(typed, typed.length, '@')?.query === ''
		if (asks === isAwaited.current) return
		isAwaited.current = asks
		useView.setState({ refTargetId: asks ? nodeId : undefined })
	}
}
