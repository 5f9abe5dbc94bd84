/** Asks the film house, whose address and key its user has set. */
module.exports = async function ask({ settings }, path, order) {
	const response = await fetch(`${await settings.get('address')}${path}`, {
		method: order ? 'POST' : 'GET',
		headers: { authorization: `Bearer ${await settings.getSecret('key')}` },
		body: order && JSON.stringify(order),
	})
	if (!response.ok) throw new Error(await response.text())
	return response
}
