import { create } from 'zustand'
import { errorText, type StylePreset } from '#shared'
import { ipcClient } from '../../core/ipcClient'

interface KnownStyles {
	/** In the order in which they are shown; absent until the first answer. */
	styles?: StylePreset[]
	error?: string
}

export const useStyles = create<KnownStyles>()(() => ({}))

let lastLoad = 0

export async function loadStyles(): Promise<void> {
	const thisLoad = ++lastLoad
	const answer: KnownStyles = await ipcClient.styles.list.invoke().then(
		(styles) => ({ styles, error: undefined }),
		(error) => ({ error: errorText(error) }),
	)
	if (thisLoad === lastLoad) useStyles.setState(answer)
}

/** Keeps the styles as they are, those that are saved in other windows included. The returned function ends that. */
export function followStyles(): () => void {
	const load = () => void loadStyles()
	load()
	window.addEventListener('focus', load)
	return () => window.removeEventListener('focus', load)
}
