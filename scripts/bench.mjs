import { buildWhenStale, setUp } from './setup.mjs'

// Must run before the import below, because a fresh clone has no packages yet.
await setUp()
await buildWhenStale()
await import('./bench-app.mjs')
