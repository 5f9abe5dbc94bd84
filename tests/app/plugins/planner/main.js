/**
 * Registers an agent whose only tool returns two fixed scenes, and a toolbar button. Each press
 * reads the canvas summary anew, passes it to the agent and applies the operations that come back.
 */
const { VelloraPlugin } = window.Vellora

/** Has an agent plan the board, and puts the plan onto it. */
export default class Planner extends VelloraPlugin {
	onload() {
		const { app } = this
		app.agent.register({
			id: 'planner',
			name: 'Planner',
			systemPrompt: 'Plan one picture for each scene.',
			tools: [{ name: 'read_scenes', description: 'Tells the scenes', handler: () => ['Dawn', 'Dusk'] }],
		})
		this.addToolbarButton({
			id: 'plan',
			label: 'Plan the board',
			icon: '📋',
			onClick: async () => {
				const canvasContext = app.canvas.getContextSummary()
				await app.canvas.applyOps(await app.agent.invoke('planner', 'Begin', { canvasContext }))
			},
		})
	}
}
