import { buildWhenStale, setUp } from './setup.mjs'

// The rest needs packages that a fresh clone has yet to install.
setUp()
await buildWhenStale()
await import('./bench-app.mjs')
