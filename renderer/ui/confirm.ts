import { create } from 'zustand'

export interface Question {
	title: string
	message?: string
	/** The verb of what happens ("Delete"); without it the button says "OK". */
	confirmLabel?: string
	cancelLabel?: string
	/** Makes the button that confirms red, and gives the focus to the other one. Use it for what does harm. */
	danger?: boolean
}

interface AskedQuestion extends Question {
	id: number
	answer: (accepted: boolean) => void
}

let asked = 0
export const useQuestions = create<{ waiting: AskedQuestion[] }>(() => ({ waiting: [] }))

/** Asks in the page, one question at a time; Escape and "Cancel" answer false. */
export const confirm = (question: Question): Promise<boolean> =>
	new Promise((answer) => {
		useQuestions.setState(({ waiting }) => ({ waiting: [...waiting, { ...question, answer, id: ++asked }] }))
	})

/** Answers the question on screen, as its buttons do. */
export function answerConfirm(accepted: boolean): void {
	const [first, ...waiting] = useQuestions.getState().waiting
	useQuestions.setState({ waiting })
	first?.answer(accepted)
}
