/**
 * Offers fields for the address and the key, which ask.js reads again for each request, and then
 * registers the vendor. The tab reads and writes the one object that loadSettings returned.
 */
const { VelloraPlugin } = window.Vellora

/** Brings a vendor of films, whose address and key people set. */
export default class FilmHouse extends VelloraPlugin {
	async onload() {
		const settings = await this.loadSettings()
		this.addSettingTab({
			getSettingDefinitions: () => settings,
			settingItems: [
				{ name: 'Address', control: { type: 'text', key: 'address' } },
				{ name: 'Ticket', control: { type: 'secret', key: 'key' } },
			],
			getControlValue: (key) => settings[key],
			setControlValue: (key, value) => {
				settings[key] = value
				return this.saveSettings()
			},
		})
		await this.app.provider.register()
	}
}
