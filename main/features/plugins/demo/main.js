/**
 * Copy this folder under an id of your own before you change anything: its files are written anew at each start.
 *
 * Write that id in place of `minidemo` into the copy's `manifest.json` and `service.js`, and install the copy in the
 * plugin manager, which also tells what fails in it. To see what you have changed since, disable it there and install it
 * again. Without `"trust": "trusted"` in the manifest there is neither `app.system` nor `app.provider`.
 *
 * This file runs in every window of the app, `service.js` in its main process.
 */
const { HostComponents, React, VelloraPlugin } = window.Vellora

/** The app speaks Chinese or English. */
const say = (chinese, english) => (document.documentElement.lang === 'zh-CN' ? chinese : english)

export default class Demo extends VelloraPlugin {
	async onload() {
		this.addPictureNode()
		this.addSketchNode()
		this.addHelloNode()
		this.addFormNode()
		this.addAgent()
		this.addAssetType()
		this.addWorkflow()
		this.addConsoleHelpers()
		await this.addSettings()
		// Loads what the manifest names as its `nodeEntry`: the vendor in `service.js`.
		await this.app.provider.register()
		// In each window, unless the app is just starting.
		this.app.ui.notify(say(`${this.manifest.id} 插件已加载`, `${this.manifest.id} plugin loaded`), 'success')
	}

	/** A kind of node that is only described: the app draws it, and orders its picture from whom people pick. */
	addPictureNode() {
		const { canvas } = this.app
		const type = this.prefixId('picture')
		const label = say('示例图片', 'Demo picture')
		canvas.registerNodeDef({
			type,
			label,
			description: say('用你选的模型生成图片', 'Made by the model that you pick'),
			icon: 'Sparkles',
			color: '#8b5cf6',
			size: { width: 280, height: 280 },
			// What `node.data` begins with.
			defaultData: { prompt: say('黄昏的灯塔', 'A lighthouse at dusk') },
			// What "Run" orders by `data.prompt`. The picture comes back as `data.imageUrl`.
			runtime: 'image_gen',
			ui: {
				// In the node: what was made.
				body: { type: 'result' },
				// Above the selected node, beside "Run".
				toolbar: {
					actions: [
						{
							id: 'clear',
							label: say('清空提示词', 'Clear prompt'),
							execute: ({ setState }) => setState('prompt', ''),
						},
					],
				},
				// Below it. Each field edits the key of `data` that it is bound to. There are also `select` with `options`,
				// `slider`, `switch` and, in place of a type, `control: { type: 'number' }` or `'color'`.
				promptBar: {
					schema: [
						{ id: 'prompt', type: 'textarea', bind: 'prompt', label: say('提示词', 'Prompt') },
						{ id: 'model', type: 'model', bind: 'model', label: say('模型', 'Model') },
					],
				},
			},
			// In the node if `ui` has no body: a field for each input, which edits the key of `data` by its name. The picture
			// then comes in a node beside it.
			inputs: [{ name: 'prompt', type: 'text', multiline: true, required: true }],
			outputs: [{ name: 'image', type: 'image' }],
		})
		this.addMenuItem(type, label, 'Sparkles')
	}

	/** A kind of node that runs your own code, and that you draw yourself. */
	addSketchNode() {
		const { assets, canvas, system } = this.app
		const type = this.prefixId('sketch')
		const label = say('示例草图', 'Demo sketch')
		canvas.registerNodeDef({
			type,
			label,
			description: say('由本机的服务绘制', 'Drawn by a service on this computer'),
			icon: 'Cpu',
			color: '#10b981',
			size: { width: 280, height: 300 },
			defaultData: { prompt: say('黄昏的灯塔', 'A lighthouse at dusk') },
			runtime: {
				/** What "Run" does. Whatever it throws is shown to people. */
				async execute({ state }) {
					// In windows `fetch` reaches `https:` addresses only. So `service.js` asks, and answers `{ bytes, mimeType }`.
					const picture = await system.exec('service.js', state.prompt)
					// Kept among the files of the app, at an address that lasts.
					const { assetUrl } = await assets.uploadFile(picture)
					// Laid over `node.data`.
					return { outputs: { imageUrl: assetUrl } }
				},
			},
		})
		// A React component. `HostComponents` look like the rest of the app.
		canvas.registerNodeBody(type, ({ node, onUpdate }) => {
			const { prompt, imageUrl } = node.data
			const field = React.createElement(HostComponents.TextArea, {
				'aria-label': say('提示词', 'Prompt'),
				value: prompt,
				onChange: ({ target }) => onUpdate({ data: { ...node.data, prompt: target.value } }),
			})
			const picture = imageUrl && React.createElement('img', { src: imageUrl, alt: prompt, style: { marginTop: 8 } })
			return React.createElement('div', null, field, picture)
		})
		this.addMenuItem(type, label, 'PencilLine')
	}

	/** The least that a kind of node needs: how it is drawn. */
	addHelloNode() {
		const type = this.prefixId('hello')
		this.app.canvas.registerNodeBody(type, ({ node }) =>
			React.createElement(
				'div',
				null,
				React.createElement('p', null, say('🔌 来自插件的问候！', '🔌 Hello from plugin!')),
				React.createElement('p', null, `type = ${node.type}`),
			),
		)
		this.addMenuItem(type, say('示例问候', 'Demo greeting'), 'Plug')
	}

	/** A kind of node with neither `ui` nor a drawing of your own: the app makes a form of what it takes and gives. */
	addFormNode() {
		const type = this.prefixId('schema')
		const label = say('示例表单', 'Schema Demo')
		this.app.canvas.registerNodeDef({
			type,
			label,
			description: say('由输入和输出自动生成', 'Auto-generated body from inputs/outputs'),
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
		this.addMenuItem(type, label, 'Sparkles')
	}

	/** In the menu of a right click on the canvas. Any icon of lucide.dev will do. */
	addMenuItem(type, label, icon) {
		const { canvas } = this.app
		const action = (_selectedIds, x, y) => canvas.addNode({ type, label, x, y })
		this.addContextMenuItem({ id: type, label, icon, action })
	}

	/** Somebody whom a text model plays, to plan changes of the canvas. `demoInvokeAgent` below asks for them. */
	addAgent() {
		this.app.agent.register({
			id: this.prefixId('director'),
			name: 'Director Agent',
			description: 'Turns an idea into nodes',
			systemPrompt: 'Analyse what the user wants to see, and propose the canvas nodes that it takes.',
			// The model can call those that have a `handler: (args) => answer`, and `parameters`, a JSON schema.
			tools: [{ name: 'create-image-node' }, { name: 'create-video-node' }],
		})
	}

	/**
	 * A kind of thing for the asset library. Who keeps some lists them there:
	 * `assets.registerEntityProvider(type, () => [{ id, name }])`.
	 */
	addAssetType() {
		this.app.assets.registerType({
			type: this.prefixId('character-pack'),
			name: 'Character Pack',
			description: 'Characters that belong together',
			icon: 'Users',
		})
	}

	/** Nodes that come onto the canvas together, and run one after the other. */
	addWorkflow() {
		const type = this.prefixId('schema')
		// `jobType` is what the node orders: its type names no `runtime`.
		const step = (label, x, prompt, jobType) => ({ type, label, x, y: 400, data: { prompt, jobType } })
		const lamp = say('黄昏时分，守塔人点亮灯塔', 'A lighthouse keeper lights the lamp at dusk')
		const ship = say('灯光转动，一艘船找到了回家的路', 'The lamp turns, and a ship finds its way home')
		this.app.workflow.register({
			id: this.prefixId('pipeline'),
			name: 'Short Drama Pipeline Mini',
			template: {
				nodes: [
					step(say('第 1 步 - 图片', 'Step 1 - image'), 200, lamp, 'image_gen'),
					step(say('第 2 步 - 视频', 'Step 2 - video'), 500, ship, 'video_gen'),
				],
			},
		})
	}

	/** To try all this in the console of the canvas's window, such as `demoRunWorkflow('minidemo:pipeline')`. */
	addConsoleHelpers() {
		const { agent, assets, canvas, ui, workflow } = this.app
		const helpers = {
			demoRunWorkflow: (id, options) => workflow.run(id, options),
			demoListAgents: () => agent.list(),
			demoListAssetTypes: () => assets.listTypes(),
			demoInvokeAgent: async (prompt) => {
				const ops = await canvas.applyOps(await agent.invoke(this.prefixId('director'), prompt))
				const count = ops.filter(({ op }) => op === 'add_node').length
				ui.notify(say(`代理创建了 ${count} 个节点`, `agent created ${count} node(s)`), 'success')
				return ops
			},
		}
		for (const [name, helper] of Object.entries(helpers)) {
			const former = window[name]
			window[name] = helper
			// What you add to the page yourself, you take away yourself. A copy of this plugin has the same names.
			this.register(() => {
				if (window[name] === helper) window[name] = former
			})
		}
	}

	/**
	 * A page in the settings of the app. They are changed in another window than the canvas, where this plugin runs too: call
	 * `await this.loadSettings()` anew wherever you go by one.
	 */
	async addSettings() {
		const settings = await this.loadSettings()
		this.addSettingTab({
			label: say('示例插件', 'Demo plugin'),
			settingItems: [
				{
					name: say('地址', 'Address'),
					desc: say('在本机绘图的服务', 'Of the service that draws on this computer'),
					control: { type: 'text', key: 'address', placeholder: 'http://127.0.0.1:8000' },
				},
				// Secrets belong into such a field: they are kept apart, and only `service.js` can read them.
				{ name: say('密钥', 'Key'), control: { type: 'secret', key: 'key' } },
			],
			getSettingDefinitions: () => settings,
			getControlValue: (key) => settings[key],
			setControlValue: (key, value) => {
				settings[key] = value
				return this.saveSettings()
			},
		})
	}
}

/*
 * More that a plugin can add, in the same way:
 *   this.addCommand({ id, title, action })             to the command palette
 *   this.addShortcut({ id, key: 'Ctrl+Shift+P', action })
 *   this.addToolbarButton({ id, label, icon: '🖌', onClick })
 *   this.addPanel({ id, title, render })               beside the canvas; what `render` gives is drawn once, so let it
 *                                                      be a component that follows the canvas by `canvas.on`
 *   this.addNodeUI(['image'], { toolbar: [{ type: 'button', id, label, action }] })
 * All of it goes when the plugin is disabled; `this.register(cleanup)` is for what you add to the page by yourself.
 *
 * More that `this.app` can do:
 *   canvas.getNodes(), canvas.updateNode(id, { data }), canvas.addEdge({ sourceId, targetId }),
 *   canvas.on('graph:changed', () => …), which gives the function that ends it
 *   ai.generateText({ prompt }), ai.generateImage({ prompt })
 *   ui.notify(text), ui.openModal({ title, render }), ui.closeModal()
 *   storage.load(), storage.save(data)
 *
 * When a new version keeps its settings under other names, it brings them along by a member of the class:
 *   migrations = [{ from: '1.0.0', to: '1.1.0', migrate: async ({ storage }) => {
 *     await storage.set('server', await storage.get('address'))
 *   } }]
 *
 * A theme is a file such as `{ "label": "Dusk", "appearance": "dark", "colors": { "background": "#1b1030" } }`, which the
 * manifest names: `"theme": { "files": ["dusk.json"] }`. "Save as theme" in the settings writes one with all its names.
 *
 * To hand a plugin on, pack the files of its folder, not the folder, into a zip, and give people its `https:` address.
 */
