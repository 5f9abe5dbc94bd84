import { type Locale, type TextKey, translateFor } from '../../core/locale'

interface Template {
	name: TextKey
	/** The code's notices are in the user's language. */
	code(locale: Locale): string
}

/** A `${…}` in the template's code, which is filled in when that code runs. */
const filledBy = (expression: string): string => `\${${expression}}`

/** The code runs in every window. Without a canvas, `getNodes` finds no nodes and `addNode` returns `undefined`. */
export const PLAYGROUND_TEMPLATES: readonly [Template, ...Template[]] = [
	{
		name: 'playground.counter',
		code: (locale) => `// What is stored outlives each reload.
const runs = (api.getPluginState('runs') || 0) + 1
api.setPluginState('runs', runs)
api.notify(\`${translateFor(locale, 'playground.counter.notice', { runs: filledBy('runs') })}\`, 'success')
`,
	},
	{
		name: 'playground.cleanup',
		code: (locale) => `const timer = setInterval(() => console.log('[Hot Reload Demo] Active timer tick...'), 2000)
// Without it the next reload would start a second timer beside this one.
api.onUnload(() => {
  clearInterval(timer)
  console.log('[Hot Reload Demo] Cleaned up previous timer interval!')
})
api.notify('${translateFor(locale, 'playground.cleanup.notice')}', 'info')
`,
	},
	{
		name: 'playground.layout',
		code: (locale) => `const { length } = api.getNodes()
if (length === 0) return
api.executeAutoLayout('grid')
api.notify(\`${translateFor(locale, 'playground.layout.notice', { count: filledBy('length') })}\`, 'success')
`,
	},
	{
		name: 'playground.nodes',
		code: (locale) => `const n = api.getNodes().length
const node = api.addNode({
  type: 'process',
  label: \`${translateFor(locale, 'playground.nodes.label', { number: filledBy('n + 1') })}\`,
  x: 250 + (n % 5) * 60,
  y: 200 + Math.floor(n / 5) * 60,
  color: '#8b5cf6',
})
if (node) api.notify(\`${translateFor(locale, 'playground.nodes.notice', { label: filledBy('node.label') })}\`, 'success')
`,
	},
]
