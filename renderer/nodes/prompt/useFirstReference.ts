import { useEffect, useRef } from 'react'
import { useView } from '../../canvas/store'
import type { NamedReference } from '../references/upstreamAssets'
import { findMentionQuery } from './mentions'

interface FirstReference {
	nodeId: string
	/** What can be mentioned. */
	references: readonly NamedReference[]
	/** Whether the node can have references at all. */
	takesReferences: boolean
	/** Completes the typed "@" with the name of a reference. */
	mention(name: string): void
}

/**
 * While the prompt ends with "@" and the node has no references, clicks on other nodes wire them into this one. The
 * first reference ends that and completes the "@". The returned function has to be called with each typed text.
 */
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
