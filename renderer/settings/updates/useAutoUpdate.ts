import { useCallback, useEffect, useState } from 'react'
import type { UpdateStatus } from '#shared'
import { askMain, onPush } from '../../core/pageBridge'
import { reportUiError } from '../../frame/reportUiError'

interface UpdateError {
	message: string
}

/** The state of the app's updates, and what the user can do about them. */
export function useAutoUpdate() {
	const [checking, setChecking] = useState(false)
	const [updateAvailable, setUpdateAvailable] = useState(false)
	const [versionInfo, setVersionInfo] = useState<UpdateStatus>()
	const [updateError, setUpdateError] = useState<UpdateError>()
	/** The progress of the download, 0 to 100. */
	const [percent, setPercent] = useState(0)
	const [installing, setInstalling] = useState(false)

	const takeStatus = useCallback((status: UpdateStatus) => {
		setVersionInfo(status)
		setUpdateError(undefined)
		setUpdateAvailable(status.update)
	}, [])
	const fail = useCallback((error: UpdateError) => {
		setUpdateAvailable(false)
		setUpdateError(error)
		// Resets the progress of a failed download, because “Check for updates” is disabled while `percent` is above 0.
		setPercent(0)
		setInstalling(false)
	}, [])

	useEffect(() => {
		const stops = [
			onPush('update-can-available', (status) => {
				takeStatus(status)
				// A finished download may be outdated, or of the other channel, so the user has to click “Download update”
				// again. If the file is still the right one, that only takes a moment.
				setPercent((percent) => (percent < 100 ? percent : 0))
			}),
			onPush('update-error', fail),
			onPush('download-progress', ({ percent }) => setPercent(percent)),
			onPush('update-downloaded', () => setPercent(100)),
		]
		askMain<UpdateStatus | null>('update-status:get').then(
			(status) => {
				if (status) takeStatus(status)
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
		installing,
		async check(): Promise<void> {
			setChecking(true)
			try {
				const answer = await askMain<{ error?: UpdateError } | undefined>('check-update')
				setPercent(0)
				if (answer?.error) fail(answer.error)
			} finally {
				setChecking(false)
			}
		},
		download: () => void askMain('start-download'),
		/** The app ends, or says what has failed. */
		install() {
			setInstalling(true)
			void askMain('quit-and-install')
		},
	}
}

export type AutoUpdate = ReturnType<typeof useAutoUpdate>
