/** Half-written: nothing ever ends the loop. */
export default class Stuck {
	onload() {
		while (true) {}
	}
}
