/** Its service takes a second to answer. */
export default class Patient {
	onload() {
		return new Promise((answer) => setTimeout(answer, 1000))
	}
}
