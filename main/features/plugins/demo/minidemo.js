/**
 * Registers a node body, a node type, an asset type, an agent and a workflow, then adds a settings
 * tab and helper functions on `window`. The first registrations need no settings. The tab and
 * `demoAskService` share one loaded `settings` object, so they are set up after it has arrived.
 * The workflow's nodes use the node type registered here, and `demoInvokeAgent` asks the agent
 * registered here.
 */
const { React, VelloraPlugin } = window.Vellora

/** Shows a little of what plugins can do. Its files are written anew at each start. */
export default class MinidemoPlugin extends VelloraPlugin {
	async onload() {
		const { canvas, assets, agent, workflow, ui, system } = this.app

		canvas.registerNodeBody('minidemo:hello', ({ node }) =>
			React.createElement(
				'div',
				{ style: { padding: 12 } },
				React.createElement('p', null, '🔌 Hello from plugin!'),
				React.createElement('p', null, `type = ${node.type}`),
			),
		)

		// Without a body of its own: the app draws it from what it takes and gives.
		canvas.registerNodeDef({
			type: 'minidemo:schema',
			label: 'Schema Demo',
			description: 'Auto-generated body from inputs/outputs',
			icon: 'Sparkles',
			color: '#8b5cf6',
			size: { width: 260, height: 220 },
			inputs: [
				{ name: 'prompt', type: 'text', multiline: true, required: true },
				{ name: 'style', type: 'select', options: ['anime', 'realistic', '3d'] },
				{ name: 'count', type: 'number' },
				{ name: 'model', type: 'provider:model' },
			],
			outputs: [{ name: 'image', type: 'image' }],
		})

		assets.registerType({
			type: 'character-pack',
			name: 'Character Pack',
			description: 'Characters that belong together',
			icon: 'Users',
		})

		agent.register({
			id: 'minidemo:director',
			name: 'Director Agent',
			description: 'Turns an idea into nodes',
			systemPrompt: 'Read what the user wants to see, and propose the canvas nodes that it takes.',
			tools: [{ name: 'create-image-node' }, { name: 'create-video-node' }],
		})

		const step = (label, x, prompt, jobType) => ({
			type: 'minidemo:schema',
			label,
			x,
			y: 400,
			data: { prompt, jobType },
		})
		workflow.register({
			id: 'minidemo:pipeline',
			name: 'Short Drama Pipeline Mini',
			template: {
				nodes: [
					step('Step 1 - image', 200, 'A lighthouse keeper lights the lamp at dusk', 'image_gen'),
					step('Step 2 - video', 500, 'The lamp turns, and a ship finds its way home', 'video_gen'),
				],
			},
		})

		// The tab changes this object in place and `demoAskService` reads `address` from it at
		// each call, so a new address counts from the next call on.
		const settings = await this.loadSettings({ address: 'http://127.0.0.1:8188' })
		this.addSettingTab({
			getSettingDefinitions: () => settings,
			settingItems: [
				{ name: 'Address', desc: 'Of a service on this computer', control: { type: 'text', key: 'address' } },
				// Kept encrypted: only the plugin's code in the main process can read it.
				{ name: 'Key', control: { type: 'secret', key: 'key' } },
			],
			getControlValue: (key) => settings[key],
			setControlValue: (key, value) => {
				// The object must change before the save, because `saveSettings` is given no
				// values. Its result is returned so that the caller can wait for it.
				settings[key] = value
				return this.saveSettings()
			},
		})

		const helpers = {
			demoAskService: (path) => system.exec('askService.js', new URL(path, settings.address).href),
			demoRunWorkflow: (id, options) => workflow.run(id, options),
			demoListAgents: () => agent.list(),
			demoListAssetTypes: () => assets.listTypes(),
			demoInvokeAgent: async (prompt) => {
				// Nothing is applied until the agent has answered. The notice counts the
				// `add_node` operations in the result, so two of them and one of another kind give
				// 2.
				const ops = await canvas.applyOps(await agent.invoke('minidemo:director', prompt))
				ui.notify(`agent created ${ops.filter(({ op }) => op === 'add_node').length} node(s)`, 'success')
				return ops
			},
		}
		Object.assign(window, helpers)
		// Goes by the keys of the same object, so a helper that is added there is also deleted
		// here.
		this.register(() => {
			for (const name of Object.keys(helpers)) delete window[name]
		})
		ui.notify('minidemo plugin loaded', 'success')
	}
}
