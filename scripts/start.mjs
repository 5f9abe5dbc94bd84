import { buildWhenStale, root, setUp } from './setup.mjs'

setUp()
await buildWhenStale()
process.setSourceMapsEnabled(true)
await import(`${root}/dist/main/main.js`)
