import { expect, test, vi } from 'vitest'
import { openPublishWindow } from './windows'

const browser = vi.hoisted(() => ({ access: '' }))
vi.mock('../../core/desktop', () => {
	const open = async () => {
		let close = () => {}
		const closed = new Promise<void>((resolve) => {
			close = resolve
		})
		const call = async (method: string, { setting }: { setting?: string } = {}) => {
			if (method === 'Browser.setPermission') browser.access = setting!
		}
		return { closed, close: async () => close(), call, run: async () => '', load: async () => {} }
	}
	return { desktop: () => ({ profiles: { of: () => ({ open }) } }) }
})

test('a window that closes leaves the others of its account the right to read files', async () => {
	const open = () => openPublishWindow('mei', 'https://site.example/upload')
	const [first, second] = [await open(), await open()]
	await first.close()
	expect(browser.access).toBe('granted')
	await second.close()
	expect(browser.access).toBe('prompt')
})
