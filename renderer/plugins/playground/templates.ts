interface Template {
	name: string
	code: string
}

/** Windows without a canvas run them too: there they find no nodes, and say nothing. */
export const PLAYGROUND_TEMPLATES: readonly [Template, ...Template[]] = [
	{
		name: 'Persistent State Counter (getPluginState)',
		code: `// What is stored outlives each reload.
const runs = (api.getPluginState('runs') || 0) + 1
api.setPluginState('runs', runs)
api.notify('🔥 Hot-reload execution #' + runs + '! Canvas state intact.', 'success')
`,
	},
	{
		name: 'Lifecycle Cleanup Hook (onUnload)',
		code: `const timer = setInterval(() => console.log('[Hot Reload Demo] Active timer tick...'), 2000)
// Without it the next reload would start a second timer beside this one.
api.onUnload(() => {
  clearInterval(timer)
  console.log('[Hot Reload Demo] Cleaned up previous timer interval!')
})
api.notify('Registered active plugin timer with onUnload cleanup hook', 'info')
`,
	},
	{
		name: 'Auto Grid Layout Engine',
		code: `const nodes = api.getNodes()
if (nodes.length === 0) return
api.executeAutoLayout('grid')
api.notify('Organized ' + nodes.length + ' nodes into a dynamic grid layout!', 'success')
`,
	},
	{
		name: 'Dynamic Purple Node Generator',
		code: `const n = api.getNodes().length
const node = api.addNode({
  type: 'process',
  label: 'Hot-Reloaded Node #' + (n + 1),
  x: 250 + (n % 5) * 60,
  y: 200 + Math.floor(n / 5) * 60,
  color: '#8b5cf6',
})
if (node) api.notify('Created dynamic node: ' + node.label, 'success')
`,
	},
]
