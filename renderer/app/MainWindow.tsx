/*
 * Puts together the main window: the canvas, the panels and dialogs around it, and the followers
 * that run as long as it is mounted. The node kinds are registered when the module loads, the
 * followers start after the first render, and everything shown shares `mainQueryClient`.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { useEffect } from 'react'
import { AgentChatPanel } from '../agent/AgentChatPanel'
import { CanvasStudio } from '../canvas'
import { followChanges, mainQueryClient } from '../core/answers'
import { followDamagedFiles } from '../frame/damagedFilesNote'
import { openSettings } from '../frame/windows/openSettings'
import {
	followExpiringUrls,
	followMentions,
	followPublishRuns,
	followRetries,
	followRuns,
	promptOnEnter,
	promptOnOpening,
	recoverDrafts,
	registerNodes,
} from '../nodes'
import { openToPlugins } from '../plugins/canvas/openToPlugins'
import { PluginDock } from '../plugins/PluginDock'
import { PluginModalHost } from '../plugins/PluginModalHost'
import { ProviderLoginBanner } from '../settings/providers/ProviderLoginBanner'
import { registerScriptNode } from '../storyboard/registerScriptNode'
import { StoryboardProduction } from '../storyboard/StoryboardProduction'
import { EdgeInspector } from '../workspace/edge/EdgeInspector'
import { Library } from '../workspace/library/Library'
import { SaveStyleDialog } from '../workspace/library/SaveStyleDialog'
import { SaveMacroDialog } from '../workspace/macros/SaveMacroDialog'
import { CommandPalette } from '../workspace/palette/CommandPalette'
import { OnboardingGate } from './onboarding'

// At module level, so the nodes are registered once and before `MainWindow` can render.
// `WindowRoleRouter` imports this module only for the main screen, so windows with another role
// don't run this.
registerNodes()
registerScriptNode()

/**
 * Outside the component, so it stays the same function across renders.
 */
const openProviderSettings = () => openSettings('ai_providers')

export function MainWindow() {
	// The empty lists start each follower once per mount, in this order.
	useEffect(followChanges, [])
	useEffect(followDamagedFiles, [])
	useEffect(followRuns, [])
	useEffect(followPublishRuns, [])
	useEffect(followRetries, [])
	useEffect(followMentions, [])
	useEffect(followExpiringUrls, [])
	useEffect(promptOnEnter, [])
	useEffect(openToPlugins, [])
	// Wrapped, unlike the others, so that the effect returns nothing. React would take a returned
	// value for a cleanup function.
	useEffect(() => void recoverDrafts(), [])
	return (
		<QueryClientProvider client={mainQueryClient}>
			<OnboardingGate openProviderSettings={openProviderSettings} onSeeded={promptOnOpening}>
				<StoryboardProduction>
					<CanvasStudio />
				</StoryboardProduction>
				<PluginDock />
				<AgentChatPanel />
				<ProviderLoginBanner />
				<Library />
				<SaveStyleDialog />
				<SaveMacroDialog />
				<EdgeInspector />
				<CommandPalette />
				<PluginModalHost />
			</OnboardingGate>
		</QueryClientProvider>
	)
}
