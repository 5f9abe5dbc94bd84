import { Component, type ReactNode } from 'react'
import { useLocale } from '../core/locale'
import { tellPluginFault } from './pluginFaults'

interface PluginErrorBoundaryProps {
	pluginName?: string
	/** The id of what is drawn. If it begins with a plugin's id and a colon, the plugin manager shows the error. */
	source?: string
	/** Shown in place of the notice that names the plugin. */
	fallback?: ReactNode
	children: ReactNode
}

/** Catches errors in what a plugin draws, so that the window keeps working. A new `key` makes it try again. */
export class PluginErrorBoundary extends Component<PluginErrorBoundaryProps, { hasFailed: boolean }> {
	override state = { hasFailed: false }

	static getDerivedStateFromError() {
		return { hasFailed: true }
	}

	override componentDidCatch(error: unknown) {
		const { source = '' } = this.props
		const [pluginId, name] = source.split(':')
		if (pluginId && name) tellPluginFault(pluginId, `drawing "${source}" threw`, error)
	}

	override render() {
		const { pluginName, fallback, children } = this.props
		if (!this.state.hasFailed) return children
		return fallback === undefined ? <PluginErrorPlaceholder pluginName={pluginName} /> : fallback
	}
}

export function PluginErrorPlaceholder({ pluginName }: { pluginName?: string }) {
	const { t } = useLocale()
	return (
		<div
			role="alert"
			className="grid min-h-16 place-items-center rounded-md border border-dashed p-2 text-center text-xs"
		>
			{pluginName ? t('plugin.host.error.withName', { name: pluginName }) : t('plugin.host.error.withoutName')}
		</div>
	)
}

/**
 * Calls a function of a plugin that draws something. An error in it then reaches the boundary around this component.
 */
export const Drawn = ({ render }: { render(): ReactNode }): ReactNode => render()
