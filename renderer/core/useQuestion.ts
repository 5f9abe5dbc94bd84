import { useRef, useState } from 'react'

interface Known<Name, Answer> {
	asking?: Name
	answer?: Answer
}

/**
 * Asks a service about what stands in a form, one question at a time. Who changes the form calls `forget`: an answer about
 * what stood there before is never shown, and the new question need not wait for it.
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
