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
		await this.addSettings()
		// Loads what the manifest names as its `nodeEntry`: the vendor in `service.js`.
		await this.app.provider.register()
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

	/** In the menu of a right click on the canvas. Any icon of lucide.dev will do. */
	addMenuItem(type, label, icon) {
		const { canvas } = this.app
		this.addContextMenuItem({ id: type, label, icon, action: (_selectedIds, x, y) => canvas.addNode({ type, x, y }) })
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
