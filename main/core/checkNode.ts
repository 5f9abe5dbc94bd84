// `better-sqlite3` needs Node-API 10, which Node.js 22.14 brought. Older versions would crash without a message.
if (Number(process.versions.napi) < 10) {
	console.error(`Vellora needs Node.js 22.14 or newer, and this is ${process.versions.node}. “npm start” fetches one.`)
	process.exit(1)
}
