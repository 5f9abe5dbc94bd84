/*
 * Sets up, builds if sources have changed, then runs the built app.
 */
import { buildWhenStale, setUp } from './setup.mjs'

await setUp()
await buildWhenStale()
process.setSourceMapsEnabled(true)
await import('../dist/main/main.js')
