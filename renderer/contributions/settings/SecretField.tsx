import { useEffect, useRef, useState } from 'react'
import { errorText } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { OpenSecretNote } from '../../frame/OpenSecretNote'
import { Input } from '../../ui'
import type { ControlSpec } from '../registries/nodeUiContributions'
import { Row } from './Row'
import { readFlag, type SettingItem } from './settingsTab'

/** Shown in the field in place of the stored secret. */
const SECRET_MASK = '•'.repeat(10)

interface SecretFieldProps {
	item: SettingItem
	control: ControlSpec
	pluginId: string
	onDone(): void
}

/**
 * Stores a secret when the user leaves its field or the field disappears, and never shows it again. An empty field
 * doesn't change the stored secret.
 */
export function SecretField({ item, control, pluginId, onDone }: SecretFieldProps) {
	const { key, validate, placeholder, disabled } = control
	const { data: isStored } = useAnswer({
		...queryOf(ipcClient.plugins.secretHas, { pluginId, key }),
		enabled: pluginId !== '',
	})
	/** `undefined` while the user isn't typing. The field then shows the mask, which is never part of the typed text. */
	const [typed, setTyped] = useState<string>()
	const [error, setError] = useState('')

	const store = async () => {
		const value = typed
		if (!value) {
			setTyped(undefined)
			return
		}
		try {
			const complaint = await validate?.(value)
			if (typeof complaint === 'string' && complaint) throw new Error(complaint)
			await ipcClient.plugins.secretSet.invoke({ pluginId, key, value })
			setTyped((now) => (now === value ? undefined : now))
			setError('')
			onDone()
		} catch (failure) {
			setError(errorText(failure))
		}
	}
	const latest = useRef({ typed, store })
	latest.current = { typed, store }
	useEffect(() => () => void (latest.current.typed && latest.current.store()), [])

	return (
		<Row item={item} error={error}>
			<Input
				type="password"
				autoComplete="new-password"
				aria-label={item.name}
				placeholder={placeholder}
				disabled={readFlag(disabled, false) || !pluginId}
				value={typed ?? (isStored ? SECRET_MASK : '')}
				onFocus={() => setTyped((now) => now ?? '')}
				onChange={({ target }) => setTyped(target.value)}
				onBlur={({ target }) => {
					// If the field still has the focus, the user only went to another window, perhaps to copy the secret there.
					if (document.activeElement !== target) void store()
				}}
				onKeyDown={({ key, nativeEvent, currentTarget }) => {
					if (key === 'Enter' && !nativeEvent.isComposing) currentTarget.blur()
				}}
			/>
			<OpenSecretNote />
		</Row>
	)
}
