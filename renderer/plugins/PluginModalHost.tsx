/*
 * Shows the active modal of the plugin UI registry, if there is one. A modal with a `contentEl`
 * gets that ready-made element placed into the dialog, and another one has its `render` drawn
 * inside an error boundary. The modal's number is the content's key, so a modal with a new number
 * starts with fresh state.
 */
import { useEffect } from 'react'
import { Drawn, PluginErrorBoundary } from '../contributions/PluginErrorBoundary'
import { type PluginModalObject, usePluginUi } from '../contributions/registries/pluginUiRegistry'
import { runPluginAction } from '../contributions/runPluginAction'
import { Dialog, DialogContent, DialogTitle } from '../ui'
import { pluginNameOf } from './pluginNameOf'

/**
 * Also used if a modal's width is 0 or not numeric: `'600'` gives 600, but `'wide'` becomes `NaN`
 * and gives 480.
 */
const DEFAULT_WIDTH_PX = 480

/** The dialog that a plugin has opened. */
export function PluginModalHost() {
	const { getActiveModal, closeModal } = usePluginUi()
	const active = getActiveModal()
	if (!active) return null
	const { number, modal, pluginId } = active
	return (
		<Dialog open onOpenChange={closeModal}>
			<DialogContent
				key={number}
				aria-describedby={undefined}
				style={{ width: Number(modal.width) || DEFAULT_WIDTH_PX }}
				className="max-w-[90%] sm:max-w-[90%]"
			>
				<DialogTitle>{String(modal.title)}</DialogTitle>
				{'contentEl' in modal ? (
					<BuiltContent modal={modal} />
				) : (
					<PluginErrorBoundary pluginName={pluginNameOf(pluginId)} source={`${pluginId ?? ''}:dialog`}>
						<Drawn render={modal.render} />
					</PluginErrorBoundary>
				)}
			</DialogContent>
		</Dialog>
	)
}

function BuiltContent({ modal }: { modal: PluginModalObject }) {
	// React attaches refs before it runs effects, so `contentEl` is already in the frame when
	// `onOpen` is called. `void` keeps React from taking the result for a cleanup function.
	useEffect(() => void runPluginAction(() => modal.onOpen?.()), [modal])
	const place = (frame: HTMLElement | null) => {
		// `place` is a new function on each render, so React calls it again with `null` and then
		// the frame. The check avoids putting in an element that is already there.
		if (frame && !frame.contains(modal.contentEl)) frame.replaceChildren(modal.contentEl)
	}
	return <div ref={place} />
}
