/** What the stand-in sites have in common. */

const find = (selector) => document.querySelector(selector)

const ask = async (path, body) => {
	const headers = { 'content-type': 'application/json' }
	return (await fetch(path, body && { method: 'POST', body: JSON.stringify(body), headers })).json()
}

/** As on the real sites: a bare `click()` does nothing. */
function onPress(element, press) {
	let isDown = false
	element.addEventListener('pointerdown', () => {
		isDown = true
	})
	element.addEventListener('click', () => {
		if (isDown) press()
		isDown = false
	})
}

/** Shows the page to who is signed in, and the entrance to others. */
async function enter() {
	onPress(find('#login'), async () => {
		await ask('/login', { name: find('#name').value })
		location.reload()
	})
	const { isSignedIn, lacks } = await ask('/state')
	find(isSignedIn ? '#chat' : '#entrance').hidden = false
	if (lacks) find(lacks).remove()
	return isSignedIn
}

Object.assign(globalThis, { find, ask, onPress, enter })
