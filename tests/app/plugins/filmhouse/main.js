const { VelloraPlugin } = window.Vellora

/** Brings a vendor of films. */
export default class FilmHouse extends VelloraPlugin {
	async onload() {
		await this.app.provider.register()
	}
}
