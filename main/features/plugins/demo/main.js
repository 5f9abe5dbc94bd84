/**
 * Make a copy before you change anything, because the app writes the files in this folder anew at each start:
 *
 * 1. Choose an id for your plugin, copy this folder, and name the copy after that id.
 * 2. Replace `minidemo` by your id in the copy's `manifest.json` and `service.js`.
 * 3. Install the copy in the plugin manager. If your plugin fails, the plugin manager says why.
 * 4. After each change, disable your plugin in the plugin manager and install it again.
 *
 * This file runs in every window of the app, and `service.js` runs in its main process. A plugin has `app.system` and
 * `app.provider` only if its manifest says `"trust": "trusted"`.
 */
const { HostComponents, React, VelloraPlugin } = window.Vellora

/** Returns the text in the app's language, which is Chinese or English. */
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
		// Loads `service.js`, which the manifest names as its `nodeEntry`, and adds the vendor that is defined there.
		await this.app.provider.register()
		// Every window shows this notice, because this file runs in each of them.
		this.app.ui.notify(say(`${this.manifest.id} 插件已加载`, `${this.manifest.id} plugin loaded`), 'success')
	}

	/** A kind of node that you only describe. The app draws it, and the model that the user picks makes its picture. */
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
			// The `data` of a new node.
			defaultData: { prompt: say('黄昏的灯塔', 'A lighthouse at dusk') },
			// "Run" starts a job of this type with `data.prompt`. `data.imageUrl` is then the URL of the finished picture.
			runtime: 'image_gen',
			ui: {
				// The node's content. `result` shows the finished picture.
				body: { type: 'result' },
				// Buttons above the selected node, beside "Run".
				toolbar: {
					actions: [
						{
							id: 'clear',
							label: say('清空提示词', 'Clear prompt'),
							execute: ({ setState }) => setState('prompt', ''),
						},
					],
				},
				// Fields below the selected node. Each edits the key of `data` that `bind` names. Other types are `text`,
				// `select` with `options`, `slider` and `switch`. For a number or a colour, write `control: { type: 'number' }`
				// or `control: { type: 'color' }` instead of a type.
				promptBar: {
					schema: [
						{ id: 'prompt', type: 'textarea', bind: 'prompt', label: say('提示词', 'Prompt') },
						{ id: 'model', type: 'model', bind: 'model', label: say('模型', 'Model') },
					],
				},
			},
			// `inputs` and `outputs` are only shown if `ui` has no `body`. The node then has a field for each input, which
			// edits the key of `data` with the same name, and the finished picture appears in a new node beside this one.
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
				/** "Run" calls this function. If it throws an error, the user sees the error's message. */
				async execute({ state }) {
					// In a window, `fetch` can't reach a service with an `http:` URL. So `service.js` asks the service for the
					// picture, and returns it as `{ bytes, mimeType }`.
					const picture = await system.exec('service.js', state.prompt)
					// Stores the picture among the app's files, so that its URL stays valid.
					const { assetUrl } = await assets.uploadFile(picture)
					// `outputs` are written into `node.data`.
					return { outputs: { imageUrl: assetUrl } }
				},
			},
		})
		// The content of the node, as a React component. `HostComponents` are the app's own buttons, fields and so on.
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

	/** The simplest kind of node. It has only a React component that draws it. */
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

	/** A kind of node without `ui` or a component. The app shows its `inputs` as a form, and lists its `outputs`. */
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

	/**
	 * Adds an entry to the menu that a right click on the canvas opens. `icon` names an icon of lucide.dev, in the form
	 * `PencilLine`.
	 */
	addMenuItem(type, label, icon) {
		const { canvas } = this.app
		const action = (_selectedIds, x, y) => canvas.addNode({ type, label, x, y })
		this.addContextMenuItem({ id: type, label, icon, action })
	}

	/** An agent that plans changes of the canvas with the help of a text model. `demoInvokeAgent` below starts it. */
	addAgent() {
		this.app.agent.register({
			id: this.prefixId('director'),
			name: 'Director Agent',
			description: 'Turns an idea into nodes',
			systemPrompt: 'Analyse what the user wants to see, and propose the canvas nodes that it takes.',
			// The model can call only tools that also have a `handler: (args) => answer`. A JSON schema in `parameters`
			// describes the arguments.
			tools: [{ name: 'create-image-node' }, { name: 'create-video-node' }],
		})
	}

	/**
	 * A kind of asset for the asset library. To list your assets of this kind there, call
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

	/** Nodes that are added to the canvas together, and then run one after the other. */
	addWorkflow() {
		const type = this.prefixId('schema')
		// `jobType` is the type of the job that the node starts. Without it, this node would always make a picture, because
		// its type has no `runtime`.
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

	/**
	 * Functions that you can call in the console of the canvas window to try all this. For example,
	 * `demoRunWorkflow('minidemo:pipeline')` runs the workflow above.
	 */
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
			// The app doesn't know what you add to `window`, so remove it yourself when the plugin is disabled. A copy of
			// this plugin uses the same names, so only a function of this plugin is removed.
			this.register(() => {
				if (window[name] === helper) window[name] = former
			})
		}
	}

	/**
	 * Adds a page to the app's settings. The user changes them in another window than the canvas. This file runs in both
	 * windows, so call `await this.loadSettings()` again whenever you need a setting, or you may get an old value.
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
				// Use this type for secrets. They are stored apart from other settings, and only `service.js` can read them.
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
 *   this.addPanel({ id, title, render })               beside the canvas. A change of the canvas doesn't call `render`
 *                                                      again, so return a component that listens with `canvas.on`
 *   this.addNodeUI(['image'], { toolbar: [{ type: 'button', id, label, action({ state, setState }) {} }] })
 *                                                      `state` is the node's data. `state.prompt` is the prompt that
 *                                                      was last sent, not the words that are being typed
 * The app removes all of these when the plugin is disabled. For anything else that you add to the page, call
 * `this.register(cleanup)` with a function that removes it.
 *
 * More that `this.app` can do:
 *   ai.generateText({ prompt }), ai.generateImage({ prompt })
 *   ui.notify(text), ui.openModal({ title, render }), ui.closeModal()
 *   storage.load(), storage.save(data)
 *
 * What `this.app.canvas` can do:
 *   getNodes()                      returns `undefined` in windows without a canvas, such as the plugin manager, where
 *                                   `onload` runs too
 *   getEdges()                      tells by `sourceId` and `targetId` what is wired to a node. A text node has the type
 *                                   `prompt`, and its text is `data.text`
 *   updateNode(id, { data })        replaces all data of the node. A text node would lose its text, so pass the old data
 *                                   too: `{ data: { ...node.data, words: 5 } }`
 *   addNode({ type: 'image', data: { imageUrl } })         puts a picture on the canvas
 *   addEdge({ sourceId, targetId })
 *   on('graph:changed', () => …)    returns a function that stops listening
 *
 * If a new version stores its settings under other names, add a member to the class that copies the old ones:
 *   migrations = [{ from: '1.0.0', to: '1.1.0', migrate: async ({ storage }) => {
 *     await storage.set('server', await storage.get('address'))
 *   } }]
 *
 * A theme is a file such as `{ "label": "Dusk", "appearance": "dark", "colors": { "background": "#1b1030" } }`. The
 * manifest has to name the file: `"theme": { "files": ["dusk.json"] }`. "Save as theme" in the app's settings writes a
 * theme in which you find the names of all colours.
 *
 * To share a plugin, pack the files in its folder into a zip, without the folder itself. Others can then install the
 * plugin from the zip's `https:` URL.
 */
