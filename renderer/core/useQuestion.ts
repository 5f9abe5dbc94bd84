import { useRef, useState } from 'react'

interface Known<Name, Answer> {
	asking?: Name
	answer?: Answer
}

/**
 * Asks a service about the values in a form, one question at a time. Call `forget` when the form changes, so that an
 * answer about the old values is never shown and a new question needn't wait for it.
 */
export function useQuestion<Name, Answer>() {
	const [known, setKnown] = useState<Known<Name, Answer>>({})
	const open = useRef<symbol>(undefined)

	const ask = async (name: Name, find: (isOutdated: () => boolean) => Promise<Answer>) => {
		if (open.current) return
		const own = Symbol()
		const isOutdated = () => open.current !== own
		open.current = own
		setKnown({ asking: name })
		const answer = await find(isOutdated)
		if (isOutdated()) return
		open.current = undefined
		setKnown({ answer })
	}
	const forget = () => {
		open.current = undefined
		setKnown({})
	}
	return { ...known, ask, forget }
}
