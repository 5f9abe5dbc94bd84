import { useCallback, useEffect, useState } from 'react'
import { onPush } from '../../app/pageBridge'
import { reportUiError } from '../../app/reportUiError'

export interface UpdateStatus {
	/** Does the feed offer a newer version? */
	update: boolean
	version: string
	newVersion?: string
}

interface UpdateError {
	message: string
}

const ask = async (channel: string): Promise<unknown> => await globalThis.pageBridge?.channels.invoke(channel)

/** Where the app stands against the update feed, and the three things people can do about it. */
export function useAutoUpdate() {
	const [checking, setChecking] = useState(false)
	const [updateAvailable, setUpdateAvailable] = useState(false)
	const [versionInfo, setVersionInfo] = useState<UpdateStatus>()
	const [updateError, setUpdateError] = useState<UpdateError>()
	/** Of the download, 0 to 100. */
	const [percent, setPercent] = useState(0)

	const takeStatus = useCallback((status: UpdateStatus) => {
		setVersionInfo(status)
		setUpdateError(undefined)
		setUpdateAvailable(status.update)
	}, [])
	const fail = useCallback((error: UpdateError) => {
		setUpdateAvailable(false)
		setUpdateError(error)
		// A download that broke off is over; its progress would keep "Check for updates" out of reach.
		setPercent(0)
	}, [])

	useEffect(() => {
		const stops = [
			onPush('update-can-available', takeStatus),
			onPush('update-error', fail),
			onPush<{ percent: number }>('download-progress', (progress) => setPercent(progress.percent)),
			onPush('update-downloaded', () => setPercent(100)),
		]
		ask('update-status:get').then(
			(status) => {
				if (status) takeStatus(status as UpdateStatus)
			},
			(error) => reportUiError(error, { context: 'update.status' }),
		)
		return () => stops.forEach((stop) => void stop())
	}, [takeStatus, fail])

	return {
		checking,
		updateAvailable,
		versionInfo,
		updateError,
		percent: Math.round(percent),
		async check(): Promise<void> {
			setChecking(true)
			try {
				const answer = (await ask('check-update')) as { error?: UpdateError } | undefined
				setPercent(0)
				if (answer?.error) fail(answer.error)
			} finally {
				setChecking(false)
			}
		},
		download: () => void ask('start-download'),
		install: () => void ask('quit-and-install'),
	}
}

export type AutoUpdate = ReturnType<typeof useAutoUpdate>
