import { type Locale, type TextKey, translateFor } from '../../core/locale'

interface Template {
	name: TextKey
	/** What it says to people is in their language. */
	code(locale: Locale): string
}

/** A gap in a text that the code fills itself. */
const filledBy = (expression: string): string => `\${${expression}}`

/** Windows without a canvas run them too: there they find no nodes, and say nothing. */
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
