/**
 * Runs in the main process, where any address can be asked. As a `function` it has a `this`, by which it reads the
 * plugin's secrets; an arrow function has none.
 */
module.exports = async function askService(url) {
	const key = await this.settings.getSecret('key')
	const response = await fetch(url, { headers: key ? { authorization: `Bearer ${key}` } : {} })
	if (!response.ok) throw new Error(`${url} has answered ${response.status}`)
	return await response.text()
}
