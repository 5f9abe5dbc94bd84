import { Component, type ReactNode } from 'react'
import { useLocale } from '../core/locale'
import { tellPluginFault } from './pluginFaults'

interface PluginErrorBoundaryProps {
	pluginName?: string
	/** The id of what is drawn. Where it begins with a plugin's and a colon, the plugin manager tells why that failed. */
	source?: string
	/** In place of the notice that names the plugin. */
	fallback?: ReactNode
	children: ReactNode
}

/** Keeps what a plugin draws to itself when that throws: the window goes on. Another `key` tries again. */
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

/** For what a plugin gives as a function: called here, it fails inside the boundary around it. */
export const Drawn = ({ render }: { render(): ReactNode }): ReactNode => render()
