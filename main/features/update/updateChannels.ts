import { changeUpdateSettings, currentChannel, readUpdateSettings } from '../../core/updateSettings'
import { type UpdateService, updateService } from './updateService'

type ChannelHandler = (senderId: number, ...values: unknown[]) => unknown

/**
 * Requests of the settings window that don't go through the router. Add new ones as procedures to the router instead.
 */
export const createUpdateChannels = (service: UpdateService) =>
	({
		'check-update': () => checkUpdate(service),
		'update-settings:get': async () => ({ autoUpdate: (await readUpdateSettings()).autoUpdate }),
		'update-settings:set': async (_senderId, value) => {
			await changeUpdateSettings({ autoUpdate: value === true })
			return { success: true }
		},
		'update-channel:get': async () => ({ channel: await currentChannel() }),
		'update-channel:set': async (_senderId, value) => {
			await changeUpdateSettings({ beta: value === true })
			return { success: true, channel: await currentChannel() }
		},
		'update-status:get': (senderId) => service.getStatus(senderId),
		'start-download': (senderId) => service.startDownload(senderId),
		'quit-and-install': () => service.quitAndInstall(),
	}) satisfies Record<string, ChannelHandler>

export const updateChannels: Record<string, ChannelHandler> = createUpdateChannels(updateService)

async function checkUpdate(service: UpdateService) {
	try {
		return await service.check()
	} catch (error) {
		const { message } = error as Error
		// The settings window reads the error from the answer, so nothing is thrown here.
		return { message: service.isPackaged ? 'Network error' : message, error: { message } }
	}
}
